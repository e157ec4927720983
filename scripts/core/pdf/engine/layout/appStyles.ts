const rulesOf = (sheet: CSSStyleSheet): string => [...sheet.cssRules].map((rule) => rule.cssText).join('\n');

/** The text as it was written where it can be had: rules read back lose shorthands that hold a variable. */
async function textOf(sheet: CSSStyleSheet): Promise<string> {
  if (!sheet.href) return sheet.ownerNode?.textContent || rulesOf(sheet);
  const reply = await fetch(sheet.href, { headers: { accept: 'text/css' } }).catch(() => undefined);
  return reply?.ok ? reply.text() : rulesOf(sheet);
}

const isOwn = ({ href, disabled }: CSSStyleSheet): boolean =>
  !disabled && (!href || new URL(href).origin === location.origin);

/** The style sheets that the page on screen has at this moment. */
export const readAppStyles = (): Promise<string[]> =>
  Promise.all(
    [...document.styleSheets, ...document.adoptedStyleSheets].filter(isOwn).map(async (sheet) => {
      const { mediaText } = sheet.media;
      return mediaText ? `@media ${mediaText} {${await textOf(sheet)}}` : textOf(sheet);
    }),
  );
