/*
 * Checks that the list of scanned objects outlives a restart, belongs to one user and loses just
 * the moved objects after a move. A restart is imitated by resetting the form and showing it
 * again.
 */
import { expect, test, vi } from 'vitest';
import { createSyncResult } from '#core/sync/run/syncResult';
import { sync } from '#core/sync/sync';
import { location } from '#core/toolkit/lookup/location';
import { message } from '#core/view/dialogs/message';
import { PageVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { current } from '#session/current';
import { locateObjectForm } from './locateObjectForm';

/**
 * `show` isn't awaited, so the stored rows must be in the list as soon as it returns. `reset` must
 * not delete what is stored.
 */
const openPage = () => {
  locateObjectForm.reset();
  locateObjectForm.show({ visit: new PageVisit(), params: {}, isReturn: false });
  return locateObjectForm.scannedObjects.rows.map(({ objectnumber }) => objectnumber);
};

test('the list of scanned objects is still there after a restart of the app, but only for the same user', () => {
  current.user = { ...current.user, ccode: 'KB' };
  openPage();
  // The second scan of "20002A" must not leave a second row.
  for (const code of ['20001A', '20002A', '20002A', '99']) locateObjectForm.add(code);
  locateObjectForm.remove(locateObjectForm.scannedObjects.rows[2]!);
  expect(openPage()).toEqual(['20001A', '20002A']);
  current.user = { ...current.user, ccode: 'JS' };
  expect(openPage()).toEqual([]);
});

test('clearing the list after a move keeps objects that were scanned in the meantime', async () => {
  await database.open();
  vi.spyOn(location, 'locate').mockResolvedValue({ code: 'DOCK', rows: [{} as ReferenceData] });
  vi.spyOn(message, 'askYesNo').mockResolvedValue(true);
  // The scan happens while the request is under way, after the objects to move were chosen.
  // Emptying the whole list on success would lose "20002A".
  vi.spyOn(sync, 'sendRequest').mockImplementation(async () => {
    locateObjectForm.add('20002A');
    return createSyncResult({ outcome: 'done', updates: { Code: [{ cnumber: '20001A', clocation: 'DOCK' }] } });
  });
  locateObjectForm.add('20001A');
  // The location is set first, and `locate` then moves the scanned objects there.
  await locateObjectForm.commands.find(({ text }) => text === 'Set Location')?.run();
  await locateObjectForm.locate();
  expect(openPage()).toEqual(['20002A']);
});
