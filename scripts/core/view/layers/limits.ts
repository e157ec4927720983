import { getSetting } from '#session/codes';
import { message } from './message';

interface Limit {
  /** More is asked about: a finger slipped, or a label got in. */
  usual: number;
  /** More is refused. */
  most: number;
  question: string;
}

const isInFeet = (): boolean => getSetting('UserVolume').value === 'Feet';

/** What one entry can mean, in the user's units. */
const limits = {
  /** Each is a row to be stored and drawn. */
  lines: (): Limit => ({ usual: 100, most: 1000, question: 'Add %1 lines?' }),
  pieces: (): Limit => ({ usual: 500, most: 50_000, question: 'Are %1 pieces right?' }),
  /** Of work done. Who types 90 means minutes. */
  hours: (): Limit => ({ usual: 24, most: 1000, question: 'Are %1 hours right?' }),
  volume: (): Limit => ({ usual: isInFeet() ? 3500 : 100, most: 100_000, question: 'Is a volume of %1 right?' }),
  weight: (): Limit => ({ usual: 10_000, most: 1_000_000, question: 'Is a weight of %1 right?' }),
};

export type Countable = keyof typeof limits;

export const mostOf = (kind: Countable): number => limits[kind]().most;

/** Whether the user means this number: one that is too high, or below zero, is refused, and an unlikely one asked about. */
export async function isMeant(kind: Countable, number: number): Promise<boolean> {
  const { usual, most, question } = limits[kind]();
  if (number < 0 || number > most) {
    await message.alert('Please enter a number from %1 to %2.', { params: ['0', String(most)] });
    return false;
  }
  return number <= usual || message.agrees(question, { params: number });
}
