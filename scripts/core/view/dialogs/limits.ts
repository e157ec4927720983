import { message } from './message';

/**
 * The highest numbers that a user can mean, in the units that they have chosen. A higher number is usually a barcode
 * that was scanned into the wrong field.
 */
const limits = { lines: 1000, pieces: 50_000, volume: 100_000, weight: 1_000_000 };

export type LimitType = keyof typeof limits;

export const maximumOf = (kind: LimitType): number => limits[kind];

/** If the number isn't possible, tells the user which numbers are, and returns false. */
export async function checkLimit(kind: LimitType, number: number): Promise<boolean> {
  if (number >= 0 && number <= limits[kind]) return true;
  await message.alert('Please enter a number from %1 to %2.', { params: ['0', String(limits[kind])] });
  return false;
}
