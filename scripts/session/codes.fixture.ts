import { groupBy } from '#values/lists';
import { fillKinds } from './codes';
import type { CodeRow } from './rows';

/** The office has these codes and no others. */
export const fillCodes = (rows: Iterable<CodeRow>): void =>
  fillKinds([...groupBy(rows, ({ ctype }) => ctype)].map(([name, own]) => [name, () => own]));
