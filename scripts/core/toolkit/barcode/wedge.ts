const TERMINATORS = ['Enter', 'Tab', 'Return', '`'];

/** Puts together what a keyboard scanner types. It has no time limit: some scanners type slowly, over the air. */
export function wedge() {
  let buffer = '';
  let isShifted = false;

  function clear(): void {
    buffer = '';
    isShifted = false;
  }

  return {
    clear,
    hasBegun: (): boolean => buffer !== '',

    /** Answers the code when this key ends one. Keys that have a name, such as the arrows, are no part of a code. */
    read(key: string): string | undefined {
      if (TERMINATORS.includes(key)) {
        const code = buffer;
        clear();
        return code || undefined;
      }
      if (key === 'Shift') isShifted = true;
      else if ([...key].length === 1) {
        buffer += isShifted ? key.toUpperCase() : key;
        isShifted = false;
      }
      return undefined;
    },
  };
}
