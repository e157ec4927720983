import { groupBy } from '#values/lists';
import { fillCodeBuffer } from './codes';
import type { ReferenceRow } from './rows';

/** Replaces all reference data. */
export const fillCodes = (rows: Iterable<ReferenceRow>): void =>
  fillCodeBuffer([...groupBy(rows, ({ ctype }) => ctype)].map(([type, rowsOfType]) => [type, () => rowsOfType]));
