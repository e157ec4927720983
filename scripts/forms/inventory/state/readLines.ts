import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import type { Line } from './line';

/** All lines of a job. */
export function readLines(job: string, columns: readonly (keyof Remcost)[]): Promise<Line[]> {
  const conditions = [
    { name: 'rpidnumber', op: 'key', val: job },
    { name: 'rcinvent', op: 'eq', val: 'Y' },
  ] as const;
  return database.qLong({ table: 'Remcost', conditions }, columns);
}
