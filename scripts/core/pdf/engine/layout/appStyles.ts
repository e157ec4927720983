const readRules = (sheet: CSSStyleSheet): string => [...sheet.cssRules].map((rule) => rule.cssText).join('\n');

/**
 * Returns the text of a style sheet as it was written. The rules that the browser returns aren't enough: a shorthand
 * with a variable, such as `border: var(--line)`, is missing there.
 */
async function readSheet(sheet: CSSStyleSheet): Promise<string> {
  if (!sheet.href) return sheet.ownerNode?.textContent || readRules(sheet);
  const reply = await fetch(sheet.href, { headers: { accept: 'text/css' } }).catch(() => undefined);
  return reply?.ok ? reply.text() : readRules(sheet);
}

/** Whether the style sheet is active and belongs to the app, not to another website. */
const isAppSheet = ({ href, disabled }: CSSStyleSheet): boolean =>
  !disabled && (!href || new URL(href).origin === location.origin);

/** Returns all style sheets that the page on the screen uses now, so that a PDF can look like the page. */
export const readAppStyles = (): Promise<string[]> =>
  Promise.all(
    [...document.styleSheets, ...document.adoptedStyleSheets].filter(isAppSheet).map(async (sheet) => {
      const { mediaText } = sheet.media;
      return mediaText ? `@media ${mediaText} {${await readSheet(sheet)}}` : readSheet(sheet);
    }),
  );
