type AnyFunction = (...parameters: never[]) => unknown;
type JsonTree = Record<string, unknown> | unknown[];

const isValid = <T>(value: T): value is NonNullable<T> => value !== undefined && value !== null && value !== '';

const isNum = (value: unknown): boolean => isValid(value) && Number.isFinite(Number(value));

/** If a row has no key of the server yet, the key is empty or "0". */
export const isValidKey = (key: unknown): boolean => !!key && key !== '0';

export const keyOrBlank = (key = ''): string => (isValidKey(key) ? key : '');

function getType(value: unknown): string {
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'array';
  return value instanceof Date ? 'date' : typeof value;
}

/** Removes the control characters that JSON and XML can't contain. Tabs and line breaks stay. */
export const removeControlCharacters = <T>(text: T): T =>
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these characters are removed
  typeof text === 'string' ? (text.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f]/g, '') as T & string) : text;

/** Returns false if the text isn't JSON, or contains a single value. */
function parseJsonTree(text?: string | null): JsonTree | false {
  if (!text) return false;
  try {
    const parsed: unknown = JSON.parse(removeControlCharacters(text));
    return typeof parsed === 'object' && parsed !== null ? (parsed as JsonTree) : false;
  } catch (error) {
    // biome-ignore lint/suspicious/noConsole: workers have no other log, and an invalid reply has to be noticed
    console.warn('Not JSON:', error);
    return false;
  }
}

export const varcheck = {
  /** Whether a value isn't undefined, null or an empty text. */
  isValid,
  /** Whether a value is a number or a text that contains only a number. */
  isNum,
  /** Anything that isn't a number becomes 0. */
  getValidParseFloatValue: (value: unknown): number => (isNum(value) && Number.parseFloat(String(value))) || 0,
  getType, // returns for example "array" or "date"
  isValidEmail: (text?: string | null): boolean => !!text && text.includes('@') && text.includes('.'),
  /** Whether two texts are the same, in capitals or not. Empty texts never match. */
  match: (a?: string | null, b?: string | null): boolean => !!a && !!b && a.toLowerCase() === b.toLowerCase(),
  isJSON: parseJsonTree, // despite its name, returns the parsed object or list, or false
  // The app doesn't use these functions yet. Keep them and their names.
  isFunction: (value: unknown): value is AnyFunction => typeof value === 'function',
  /** Returns an empty text for undefined and null. */
  visible: <T>(value: T): NonNullable<T> | '' => value ?? '',
};
