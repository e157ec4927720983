import { signal } from '@preact/signals-core';
import type { Statement } from '#device/sql/sql';

/** Increases with every write to the table `File`, so that photos and signatures on the screen are updated. */
export const fileTableVersion = signal(0);

const WRITES_FILE = /^\s*(INSERT( OR \w+)? INTO|UPDATE|DELETE FROM) File\b/;

export function updateFileTableVersion(statements: readonly Statement[]): void {
  if (statements.some(({ sql }) => WRITES_FILE.test(sql))) fileTableVersion.value++;
}
