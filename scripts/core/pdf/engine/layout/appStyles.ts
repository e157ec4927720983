const readRules = (sheet: CSSStyleSheet): string => [...sheet.cssRules].map((rule) => rule.cssText).join('\n');

/**
 * Returns the text of the style sheet. The rules that the browser has read from it aren't enough: a shorthand with a
 * variable, such as `border: var(--line)`, is missing there.
 */
async function readSheet(sheet: CSSStyleSheet): Promise<string> {
  if (!sheet.href) return sheet.ownerNode?.textContent || readRules(sheet);
  const reply = await fetch(sheet.href, { headers: { accept: 'text/css' } }).catch(() => undefined);
  return reply?.ok ? reply.text() : readRules(sheet);
}

const isAppSheet = ({ href, disabled }: CSSStyleSheet): boolean =>
  !disabled && (!href || new URL(href).origin === location.origin);

export const readAppStyles = (): Promise<string[]> =>
  Promise.all(
    [...document.styleSheets, ...document.adoptedStyleSheets].filter(isAppSheet).map(async (sheet) => {
      const { mediaText } = sheet.media;
      return mediaText ? `@media ${mediaText} {${await readSheet(sheet)}}` : readSheet(sheet);
    }),
  );
