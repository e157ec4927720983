/** Every occurrence, with the replacement as it stands: the built-in operation reads "$&" and the like in it. */
export const replaceAll = (text: string, search: string, replacement?: string | null): string =>
  search && typeof replacement === 'string' ? text.split(search).join(replacement) : text;

/** The same, but it never deletes. */
export const replaceAllAscii = (text: string, search?: string | null, replacement?: string | null): string =>
  search && replacement ? text.split(search).join(replacement) : text;

/**
 * One occurrence after the other, always from the start, so that it also finds those that a replacement creates.
 * The rounds are counted because a replacement that holds the search text would never come to an end.
 */
export function replaceAllLoop(text: string, search: string, replacement: string): string {
  let result = text;
  let place = result.indexOf(search);
  for (let rounds = text.length; place >= 0 && rounds > 0; rounds--) {
    result = result.slice(0, place) + replacement + result.slice(place + search.length);
    const next = result.indexOf(search);
    if (next === place) break;
    place = next;
  }
  return result;
}
