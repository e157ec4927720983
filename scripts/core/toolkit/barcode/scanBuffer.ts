/** The keys that a scanner may send after a code. */
const TERMINATORS = ['Enter', 'Tab', 'Return', '`'];

/**
 * The average time between two keys, in milliseconds, up to which a code comes from a scanner. A person may press two
 * keys almost at once, but nobody types a long code this fast.
 */
const MAX_SCANNER_INTERVAL = { shortCode: 25, longCode: 50 };

export const isTerminator = (key: string): boolean => TERMINATORS.includes(key);

export interface TypedCode {
  code: string;
  /** Faster than a person can type, so the code comes from a scanner. */
  isFast: boolean;
}

export function createScanBuffer() {
  let buffer = '';
  let isShiftPressed = false;
  let firstKeyTime = 0;
  let lastKeyTime = 0;

  function clear(): void {
    buffer = '';
    isShiftPressed = false;
  }

  return {
    clear,
    hasBegun: (): boolean => buffer !== '',
    timeSinceLastKey: (now: number): number => now - lastKeyTime,

    /** Returns the code if this key ends it. */
    addKey(key: string, now = 0): TypedCode | undefined {
      lastKeyTime = now;
      if (isTerminator(key)) {
        const code = buffer;
        const averageInterval = (now - firstKeyTime) / code.length;
        clear();
        const maxInterval = code.length < 4 ? MAX_SCANNER_INTERVAL.shortCode : MAX_SCANNER_INTERVAL.longCode;
        return code ? { code, isFast: averageInterval <= maxInterval } : undefined;
      }
      const isCharacter = [...key].length === 1;
      if (key === 'Shift') isShiftPressed = true;
      else if (isCharacter) {
        if (!buffer) firstKeyTime = now;
        buffer += isShiftPressed ? key.toUpperCase() : key;
        isShiftPressed = false;
      }
      return undefined;
    },
  };
}
