import { groupBy } from '#values/lists';
import { fillCodeBuffer } from './codes';
import type { CodeRow } from './rows';

/** The office has these codes and no others. */
export const fillCodes = (rows: Iterable<CodeRow>): void =>
  fillCodeBuffer([...groupBy(rows, ({ ctype }) => ctype)].map(([name, own]) => [name, () => own]));
