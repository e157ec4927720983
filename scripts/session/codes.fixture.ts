import { kindsOf } from './codeBuffer';
import { fillKinds } from './codes';
import type { CodeRow } from './rows';

/** The office has these codes and no others. */
export const fillCodes = (rows: Iterable<CodeRow>): void => fillKinds(kindsOf(rows));
