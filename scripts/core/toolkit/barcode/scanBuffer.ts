const TERMINATORS = ['Enter', 'Tab', 'Return', '`'];

/** Milliseconds from key to key. A person may bring down two fingers at once, but nobody types a whole code like this. */
const FAST = { few: 25, many: 50 };

export const isTerminator = (key: string): boolean => TERMINATORS.includes(key);

export interface TypedCode {
  code: string;
  /** As no fingers can. */
  isFast: boolean;
}

/** Puts together what a keyboard scanner types. */
export function createScanBuffer() {
  let buffer = '';
  let isShifted = false;
  let first = 0;
  let last = 0;

  function clear(): void {
    buffer = '';
    isShifted = false;
  }

  return {
    clear,
    hasBegun: (): boolean => buffer !== '',
    /** How long no key has come. */
    timeSinceLastKey: (now: number): number => now - last,

    /** Answers the code when this key ends one. Keys that have a name, such as the arrows, are no part of a code. */
    read(key: string, now = 0): TypedCode | undefined {
      last = now;
      if (isTerminator(key)) {
        const [code, pace] = [buffer, (now - first) / buffer.length];
        clear();
        return code ? { code, isFast: pace <= (code.length < 4 ? FAST.few : FAST.many) } : undefined;
      }
      if (key === 'Shift') isShifted = true;
      else if ([...key].length === 1) {
        if (!buffer) first = now;
        buffer += isShifted ? key.toUpperCase() : key;
        isShifted = false;
      }
      return undefined;
    },
  };
}
