import { vi } from 'vitest';
import { database } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { fillCodes } from '#session/codes.fixture';
import { blankDiary, blankRemoval, blankUser, current } from '#session/current';
import { blankRow, type ReferenceRow } from '#session/rows';

/** Replaces all reference data of the company. */
export function configureOffice(
  settings: Record<string, string> = {},
  parameters: Record<string, string> = {},
  codes: Partial<ReferenceData>[] = [],
): void {
  const createRows = (ctype: string, values: Record<string, string>) =>
    Object.entries(values).map(([ccode, cvalue]) => ({ ctype, ccode, cvalue }));
  const rows = [...createRows('Setting', settings), ...createRows('SysParam', parameters), ...codes];
  fillCodes(rows.map((row) => blankRow<ReferenceRow>(row)));
}

/** Starts with an empty device on 7 March 2024 at 14:05. The user is Kim, and the current job is 1234. */
export async function prepareTestDevice(): Promise<void> {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 7, 14, 5) });
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  configureOffice();
  current.user = Object.assign(blankUser(), { ccode: 'KIM', cdesc: 'Kim', payid: '7' });
  current.removal = Object.assign(blankRemoval(), { rnumber: '1234', rtype: 'T' });
  current.diary = blankDiary();
}

export const readChangeLog = () =>
  database.q({ table: 'Sync', fields: ['tableID', 'sid', 'sstatus'], order: 'tableID' });
