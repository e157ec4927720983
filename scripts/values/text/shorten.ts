/** One tag, one character reference or one character. */
const pieces = /<\/?[a-z!][^>]*>|&#?\w+;|./gisu;

const isTag = (piece: string): boolean => piece.length > 1 && piece.startsWith('<');

/** The dots stand behind the last word, not on a line of their own. */
const lastBreaks = /(\s|<br>)+$/;

/** The first characters of a text, followed by dots when there are more. */
export function shorten(text: string, longest: number): string {
  const characters = [...text];
  return characters.length > longest ? `${characters.slice(0, longest).join('')}...` : text;
}

/**
 * The same for markup: only what is read counts, and no tag is cut in two. Tags that the cut leaves open are closed
 * by `richText`, which has to clean the result anyway.
 */
export function shortenMarkup(markup: string, longest: number, kept: number): string {
  const parts = markup.match(pieces) ?? [];
  if (parts.filter((part) => !isTag(part)).length <= longest) return markup;
  let read = 0;
  const end = parts.findIndex((part) => !isTag(part) && ++read > kept);
  return `${parts.slice(0, end).join('').replace(lastBreaks, '')}...`;
}
