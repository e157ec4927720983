import { signal } from '@preact/signals-core';
import type { Statement } from '#device/sql/sql';

/**
 * Increases with every write to the table `File`. Pages that show photos or signatures read it in an `effect`, so that
 * they are updated.
 */
export const fileTableVersion = signal(0);

/** Matches statements such as "INSERT OR IGNORE INTO File …". */
const WRITES_FILE = /^\s*(INSERT( OR \w+)? INTO|UPDATE|DELETE FROM) File\b/;

export function updateFileTableVersion(statements: readonly Statement[]): void {
  if (statements.some(({ sql }) => WRITES_FILE.test(sql))) fileTableVersion.value++;
}
