/** Matches a single tag, an escaped character such as "&amp;", or any other character. */
const TAG_OR_CHARACTER = /<\/?[a-z!][^>]*>|&#?\w+;|./gisu;

const isTag = (text: string): boolean => text.length > 1 && text.startsWith('<');

/** Spaces at the end are removed, so that the dots are directly behind the last word. */
const SPACE_AT_END = /(\s|<br>)+$/;

export function shorten(text: string, maxLength: number): string {
  const characters = [...text];
  return characters.length > maxLength ? `${characters.slice(0, maxLength).join('')}...` : text;
}

/**
 * Tags don't count and are never cut, but the end tags may be missing. `richText`, which shows the result, adds them.
 */
export function shortenMarkup(markup: string, maxLength: number, shortenedLength: number): string {
  const parts = markup.match(TAG_OR_CHARACTER) ?? [];
  const length = parts.filter((part) => !isTag(part)).length;
  if (length <= maxLength) return markup;
  let characterCount = 0;
  const end = parts.findIndex((part) => !isTag(part) && ++characterCount > shortenedLength);
  return `${parts.slice(0, end).join('').replace(SPACE_AT_END, '')}...`;
}
