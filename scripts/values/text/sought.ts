/** A text as somebody types it who looks for it: whatever its case and accents, and with any keyboard's apostrophe. */
export const sought = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[\u2018\u2019\u02bc`\u00b4]/g, "'")
    .toLowerCase();
