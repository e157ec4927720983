import { groupBy } from '#values/lists';
import { fillCodeBuffer } from './codes';
import type { CodeRow } from './rows';

/** Replaces all codes of the office with these. */
export const fillCodes = (rows: Iterable<CodeRow>): void =>
  fillCodeBuffer([...groupBy(rows, ({ ctype }) => ctype)].map(([type, rowsOfType]) => [type, () => rowsOfType]));
