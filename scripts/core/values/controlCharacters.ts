/** Drops the control characters that neither JSON nor XML can carry; tab, line feed and carriage return stay. */
export const filterString = <T>(text: T): T =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
  typeof text === 'string' ? (text.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f]/g, '') as T & string) : text;
