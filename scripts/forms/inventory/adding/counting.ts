export const isDigits = (code: string): boolean => /^\d+$/.test(code);

/** The next label of a roll, as wide as this one; none after a code that is no number. */
export const barcodeAfter = (code: string): string =>
  isDigits(code) ? String(BigInt(code) + 1n).padStart(code.length, '0') : '';

/** So many labels of the roll from this one on, as far as it can be counted. */
export function labelsFrom(code: string, count: number): string[] {
  const labels: string[] = [];
  for (let next = code; next && labels.length < count; next = barcodeAfter(next)) labels.push(next);
  return labels;
}
