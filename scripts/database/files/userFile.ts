/** The names of the app's own database files, and the names by which the code calls them. */
const RESERVED_NAMES = new Set(['tavu', 'codes', 'blank', 'code']);

/** Returns "=20=" for a space. */
const escapeCharacter = (character: string): string => `=${character.codePointAt(0)?.toString(16)}=`;

/** Escapes special characters, so that a user name such as "../../x" can't lead to any other file. */
export function userFileName(username: string): string {
  if (!username.trim()) throw new Error('A user name is needed.');
  if (RESERVED_NAMES.has(username.trim().toLowerCase())) throw new Error(`"${username}" can't be used as a user name.`);
  return `${username.replace(/^\.|[^A-Za-z0-9@._-]/gu, escapeCharacter)}.db`;
}

function unescapeCharacter(_: string, characterCode: string): string {
  return String.fromCodePoint(Number.parseInt(characterCode, 16));
}

/** Returns undefined for the app's own files. A file that has replaced a damaged one has a number: "JO~2.db". */
export function userOfFile(file: string): string | undefined {
  const [, name = ''] = /^(.+?)(?:~\d+)?\.db$/.exec(file) ?? [];
  const isUserFile = name && !RESERVED_NAMES.has(name.toLowerCase());
  return isUserFile ? name.replace(/=([0-9a-f]+)=/g, unescapeCharacter) : undefined;
}
