import { signal } from '@preact/signals-core';
import type { Statement } from '#device/sql/sql';

/** Goes up with every write to the table `File`, whoever made it: what is drawn from photos and signatures follows. */
export const fileTableVersion = signal(0);

const WRITES_FILE = /^\s*(INSERT( OR \w+)? INTO|UPDATE|DELETE FROM) File\b/;

export function updateFileTableVersion(statements: readonly Statement[]): void {
  if (statements.some(({ sql }) => WRITES_FILE.test(sql))) fileTableVersion.value++;
}
