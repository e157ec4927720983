type Operation = (...parameters: never[]) => unknown;
type JsonTree = Record<string, unknown> | unknown[];

const isValid = <T>(value: T): value is NonNullable<T> => value !== undefined && value !== null && value !== '';

const isNum = (value: unknown): boolean => isValid(value) && Number.isFinite(Number(value));

/** The office writes "0" where there is no key. */
export const isValidKey = (key: unknown): boolean => !!key && key !== '0';

/** The key, or the empty text where there is none. */
export const keyOrBlank = (key = ''): string => (isValidKey(key) ? key : '');

function getType(value: unknown): string {
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'array';
  return value instanceof Date ? 'date' : typeof value;
}

/** Drops the control characters that neither JSON nor XML can carry; tab, line feed and carriage return stay. */
export const filterString = <T>(text: T): T =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
  typeof text === 'string' ? (text.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f]/g, '') as T & string) : text;

function isJSON(text?: string | null): JsonTree | false {
  if (!text) return false;
  try {
    const parsed: unknown = JSON.parse(filterString(text));
    return typeof parsed === 'object' && parsed !== null ? (parsed as JsonTree) : false;
  } catch (error) {
    // biome-ignore lint/suspicious/noConsole: a broken reply has to leave a trace, on the worker thread too
    console.warn('Not JSON:', error);
    return false;
  }
}

/** The one definition of an empty field, a numeric field and a usable reply. */
export const varcheck = {
  isValid,
  isNum,
  /** The number at the start of a numeric text; 0 for everything else, blanks included. */
  getValidParseFloatValue: (value: unknown): number => (isNum(value) && Number.parseFloat(String(value))) || 0,
  getType,
  isValidEmail: (text?: string | null): boolean => !!text && text.includes('@') && text.includes('.'),
  match: (a?: string | null, b?: string | null): boolean => !!a && !!b && a.toLowerCase() === b.toLowerCase(),
  isJSON,
  // Offered by name; the app itself has no caller.
  isFunction: (value: unknown): value is Operation => typeof value === 'function',
  visible: <T>(value: T): NonNullable<T> | '' => value ?? '',
};
