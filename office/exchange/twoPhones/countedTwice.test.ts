import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import { addChair, JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, workOnBothPhones } from './bothPhones';

/** Counts three pieces, as "Add Items" does, and checks off two of them. */
async function count(name: string): Promise<void> {
  const found = name === 'JS' ? ['901', '902'] : ['902', '903'];
  for (const rcno of ['901', '902', '903']) {
    const volume = name === 'KB' && rcno === '903' ? { rccube: '1.5', rccubetot: '1.5' } : {};
    const rcitemcomment = found.includes(rcno) ? `${name} ${rcno}` : '';
    const label = { rcdesc: 'Item', rcactuals: 'A', rcto: 'Residence', rcno, rcest: '1', rcitemcomment };
    const id = await addChair(`${name}-${rcno}`, { ...label, ...volume });
    if (found.includes(rcno)) await remcost.checked({ id }, { num: 1, typeAll: 'Loading' });
    const photo = { rpidnumber: JOB, fitable: 'Remcost', fiitem: String(id), fidesc: `Crack ${name}`, fidata: 'AAAA' };
    if (rcno === '902') await database.save('File', photo);
  }
}

test.each(sendingOrders)(
  'pieces that two people have counted are there once, with the work of both: %s first',
  async (...order) => {
    const told = vi.fn();
    const stop = events.on('notice', told);
    await workOnBothPhones(order, count);
    stop();
    expect(told).not.toHaveBeenCalled();
    const counted = (rows: readonly { rcdesc?: string; rcno?: string }[]) =>
      rows.filter(({ rcdesc }) => rcdesc === 'Item').sort((one, other) => Number(one.rcno) - Number(other.rcno));
    const there = counted(await device.officeRows('Reminvent', { rpidnumber: JOB }));
    const pieces = [
      { rcno: '901', rcmarkoff1: 'Y', rcitemcomment: 'JS 901' },
      { rcno: '902', rcmarkoff1: 'Y', rcitemcomment: expect.stringMatching(/^(JS 902\nKB 902|KB 902\nJS 902)$/) },
      { rcno: '903', rcmarkoff1: 'Y', rcitemcomment: 'KB 903', rccube: '1.5' },
    ];
    expect(there).toMatchObject(pieces);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(counted(await remcost.get({ rp: JOB }))).toMatchObject(pieces);
      await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges');
      expect(await device.pendingChanges()).toEqual([]);
    }
    const { riid } = there[1] as { riid?: string };
    for (const name of ['JS', 'KB'])
      expect(await device.officeRows('File', { fidesc: `Crack ${name}` })).toMatchObject([{ fimref: riid }]);
  },
);
