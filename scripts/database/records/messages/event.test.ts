/*
 * Stores events through the different ways of logging them and checks the rows, the change log and
 * the emitted messages. What happens to an event depends on three things that the setup resets:
 * the tracking setting, the position texts in `bb`, and the reference data for the kind of event.
 * The listener for messages is registered once and fills one array for all tests.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { database } from '#database/database';
import { bb } from '#session/bb';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { events } from '#session/events';
import { blankRow, type ReferenceRow } from '#session/rows';
import { code } from '../codes/code';
import type { MessageWrapper } from './chat';
import { event } from './event';

const messages: MessageWrapper[] = [];
events.on('statusMessage', (message) => messages.push(message));

const setTracking = (cvalue: string) =>
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'BackgroundLocationTracking', cvalue })]);

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  await database.delm(code.deleteCodes(true));
  current.user = { ...current.user, ccode: 'JO', payid: 'p7' };
  bb.clear();
  // Emptying the array in place keeps it the one that the listener fills.
  messages.length = 0;
  setTracking('Yes');
});

const readChangeLog = () => database.q({ table: 'Sync', fields: ['sfk'] });

test('an event is stored with its position and time, and sent to the server unless it has a low level', async () => {
  // The position text has to be "-1,-1" already. `getPositionText` clears the address when the
  // text changes, and `elocation` would then be empty.
  bb.set('mapGeoString', '-1,-1');
  bb.set('mapAddressString', '1 High St');
  await event.add({ ...event.wrapper(), brief: 'Lunch', level: '2' });
  await event.add({ ...event.wrapper(), brief: 'Key', level: '3' });
  await event.add({ ...event.wrapper(), brief: 'Sync', level: '2', _bypass: true });
  expect(await event.get({ level: 'Medium', number: 'p7' })).toMatchObject([
    { ebrief: 'Lunch', egeolocation: '-1,-1', elocation: '1 High St', erep: 'JO', etype: 'Employee' },
    { ebrief: 'Sync' },
  ]);
  // Only "Lunch" is in the change log: "Key" has the level "3", and "Sync" sets `_bypass`.
  expect(await readChangeLog()).toMatchObject([{ sfk: 'p7' }]);
  // The filter expects the name of a level. "1" isn't one, so it sets no condition and all three
  // events are found.
  expect(await event.get({ level: '1' })).toHaveLength(3);
});

// With "Yes", the position is "-1,-1", which counts as unknown, so the event with `requireGeo` is
// dropped. With "Disabled", no position is read at all, and `undefined` isn't among the unknown
// ones, so both events are stored.
test.each([
  ['only an ordinary event is stored', 'Yes', 1],
  ['an event that needs a position is also stored', 'Disabled', 2],
])('without a position, %s (the setting for tracking is "%s")', async (_, setting, kept) => {
  let loggedEvents = 0;
  const stopListening = events.on('eventLogged', () => loggedEvents++);
  setTracking(setting);
  await event.add({ brief: 'Started', level: '2' });
  await event.add({ brief: 'Auto Location', level: '2', requireGeo: true });
  stopListening();
  expect(await event.get()).toHaveLength(kept);
  // `eventLogged` is emitted before the decision to store, so the count is 2 even when one event
  // is dropped.
  expect(loggedEvents).toBe(2);
});

test('an event with a high level sends the message that the office has set up for its kind', async () => {
  const kindSettings = { ctype: 'Status Update', cprogram: 'Yes', cprogramtype: 'Message', cdefaultview: 'U1' };
  await code.save([
    { ...kindSettings, ccode: 'ARRIVED', ccomments: 'The crew is there.' },
    { ...kindSettings, ccode: 'Left', cprogram: 'No' },
  ]);
  // "Left" has its message switched off, and an empty text has no kind to look up. "Arrived" finds
  // "ARRIVED" despite the capitals, and the subject takes the spelling of the stored code.
  for (const brief of ['Left', '', 'Arrived']) await event.add({ brief, level: '1', _bypass: true });
  await event.add({ brief: 'Arrived', level: '2' });
  await vi.waitFor(() => expect(messages).toHaveLength(1));
  expect(messages[0]).toMatchObject({
    type: 'Message',
    to: 'U1',
    from: 'JO',
    subject: 'Status Update: ARRIVED',
    message: 'The crew is there.',
  });
});

test('an event gets the level that the office has set for its kind', async () => {
  await code.save({ ctype: 'Status Update', ccode: 'Logout', cdefault: '2' });
  event.quickAdd('Logout');
  event.quickAdd('Tapped');
  // `quickAdd` returns nothing to wait for, so the test polls until both rows exist. The map makes
  // the comparison independent of which was saved first.
  await vi.waitFor(async () => expect(await event.get()).toHaveLength(2));
  const levels = new Map((await event.get()).map(({ ebrief, elevel }) => [ebrief, elevel]));
  expect(levels).toEqual(
    new Map([
      ['Logout', '2'],
      ['Tapped', '3'],
    ]),
  );
});
