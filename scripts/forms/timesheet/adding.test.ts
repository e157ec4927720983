import { expect, test, vi } from 'vitest';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { database } from '#database/database';
import type { Code } from '#database/rows';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { fillCodes } from '#session/codes.fixture';
import { setRemoval } from '#session/current';
import { blankRow, type RemovalRow } from '#session/rows';
import { addToJob } from './adding';

const picked = { ctype: 'Labour', ccode: '502', cnumber: 'Karim Bell', cshort: 'KB' } as Code;

vi.mock('./resources/resourcePicker', () => ({
  pickResources: ({ add }: { add(picks: readonly Code[]): Promise<void> }) => add([picked]),
}));

async function begin(): Promise<void> {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
  setRemoval(blankRow<RemovalRow>({ rnumber: 'R1' }));
}

test('nobody is booked on a payment or on a message', async () => {
  await begin();
  await diary.save(['Payment', 'Email', 'SMS'].map((ddtype) => ({ rpidnumber: 'R1', ddtype })));
  const told = vi.spyOn(message, 'alert').mockResolvedValue(true);
  await addToJob();
  expect(told.mock.lastCall?.[0]).toContain('no operational diary records');
  expect(await remcost.get({})).toEqual([]);
});

test.each([
  ['14:00', '5', true, ['09:00', '14:00', '5']],
  ['14:00', '5', false, ['', '', '0']],
  ['', '0', true, ['', '', '0']],
])(
  'who is added to work that ended at %j after %s hours, and worked along: %s',
  async (ddfinish, hours, did, times) => {
    await begin();
    await diary.save({ ddid: '7', rpidnumber: 'R1', ddtype: 'O', ddtime: '09:00', ddfinish, ddhoursact: hours });
    const [action] = await diary.get({ mid: '7' });
    vi.spyOn(modals, 'show').mockResolvedValue({ action });
    vi.spyOn(message, 'agrees').mockResolvedValue(did);
    await addToJob();
    const [line] = await remcost.get({ ddid: '7' });
    expect([line?.rcstart, line?.rcfinish, line?.rcact]).toEqual(times);
  },
);
