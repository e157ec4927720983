/** The app's own files and the names it knows them by, whatever the case. */
const OWN_NAMES = new Set(['tavu', 'codes', 'blank', 'code']);

const spellOut = (character: string): string => `=${character.codePointAt(0)?.toString(16)}=`;

/** The file of a user's data. Whatever was typed as a name, it can't reach any other file. */
export function userFileName(user: string): string {
  if (!user.trim()) throw new Error('A user name is needed.');
  if (OWN_NAMES.has(user.trim().toLowerCase())) throw new Error(`"${user}" can't be used as a user name.`);
  return `${user.replace(/^\.|[^A-Za-z0-9@._-]/gu, spellOut)}.db`;
}

const readOut = (_: string, code: string): string => String.fromCodePoint(Number.parseInt(code, 16));

/** Whose data a file holds; nothing for the app's own. A file that took the place of a damaged one is numbered. */
export function userOfFile(file: string): string | undefined {
  const [, name = ''] = /^(.+?)(?:~\d+)?\.db$/.exec(file) ?? [];
  return name && !OWN_NAMES.has(name.toLowerCase()) ? name.replace(/=([0-9a-f]+)=/g, readOut) : undefined;
}
