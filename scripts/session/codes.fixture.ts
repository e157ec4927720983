import { groupBy } from '#values/lists';
import { fillCodeBuffer } from './codes';
import type { CodeRow } from './rows';

/** Replaces all reference data with these rows. */
export const fillCodes = (rows: Iterable<CodeRow>): void =>
  fillCodeBuffer([...groupBy(rows, ({ ctype }) => ctype)].map(([type, rowsOfType]) => [type, () => rowsOfType]));
