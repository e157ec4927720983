import { message } from './message';

/** The most that one entry can mean, in the user's units: with more, a label got into the field. */
const limits = { lines: 1000, pieces: 50_000, volume: 100_000, weight: 1_000_000 };

export type LimitedAmount = keyof typeof limits;

export const maximumOf = (kind: LimitedAmount): number => limits[kind];

/** Whether the user can mean this number: one that is too high, or below zero, is refused. */
export async function checkLimit(kind: LimitedAmount, number: number): Promise<boolean> {
  if (number >= 0 && number <= limits[kind]) return true;
  await message.alert('Please enter a number from %1 to %2.', { params: ['0', String(limits[kind])] });
  return false;
}
