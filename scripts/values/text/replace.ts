/** Every occurrence, with the replacement as it stands: the built-in operation reads "$&" and the like in it. */
export const replaceAll = (text: string, search: string, replacement?: string | null): string =>
  search && typeof replacement === 'string' ? text.split(search).join(replacement) : text;
