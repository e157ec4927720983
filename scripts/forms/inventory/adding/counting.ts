export const isDigits = (code: string): boolean => /^\d+$/.test(code);

/** The next label of a roll, as wide as this one; none after a code that is no number. */
export const barcodeAfter = (code: string): string =>
  isDigits(code) ? String(BigInt(code) + 1n).padStart(code.length, '0') : '';

/** So many labels of the roll from `next` on, past those that are in use; empty where the roll gives none. */
export function freeBarcodes(next: string, count: number, taken: ReadonlySet<string>): string[] {
  let code = next;
  return Array.from({ length: count }, () => {
    while (code && taken.has(code)) code = barcodeAfter(code);
    const own = code;
    code = barcodeAfter(code);
    return own;
  });
}
