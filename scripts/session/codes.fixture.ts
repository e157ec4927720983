import { kindsOf } from './codeBuffer';
import { fillKinds, keepNotation } from './codes';
import type { CodeRow } from './rows';

/** The office has these codes and no others, and a page opens with them. */
export function fillCodes(rows: Iterable<CodeRow>): void {
  fillKinds(kindsOf(rows));
  keepNotation();
}
