import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import { addChair, JOB } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, workOnBothPhones } from './bothPhones';

async function addAndTickItems(name: string): Promise<void> {
  const foundLabels = name === 'JS' ? ['901', '902'] : ['902', '903'];
  for (const rcno of ['901', '902', '903']) {
    const volume = name === 'KB' && rcno === '903' ? { rccube: '1.5', rccubetot: '1.5' } : {};
    const comment = foundLabels.includes(rcno) ? `${name} ${rcno}` : '';
    const item = { rcdesc: 'Item', rcactuals: 'A', rcto: 'Residence', rcno, rcest: '1', rcitemcomment: comment };
    const id = await addChair(`${name}-${rcno}`, { ...item, ...volume });
    if (foundLabels.includes(rcno)) await remcost.checked({ id }, { num: 1, typeAll: 'Loading' });
    const photo = { rpidnumber: JOB, fitable: 'Remcost', fiitem: String(id), fidesc: `Crack ${name}`, fidata: 'AAAA' };
    if (rcno === '902') await database.save('File', photo);
  }
}

test.each(sendingOrders)(
  'items that two people have entered exist once, with the ticks, comments and photos of both: %s sends first',
  async (...order) => {
    const onNotice = vi.fn();
    const stopListening = events.on('notice', onNotice);
    await workOnBothPhones(order, addAndTickItems);
    stopListening();
    expect(onNotice).not.toHaveBeenCalled();
    const findAddedItems = (rows: readonly { rcdesc?: string; rcno?: string }[]) =>
      rows.filter(({ rcdesc }) => rcdesc === 'Item').sort((a, b) => Number(a.rcno) - Number(b.rcno));
    const officeItems = findAddedItems(await device.officeRows('Reminvent', { rpidnumber: JOB }));
    const expectedItems = [
      { rcno: '901', rcmarkoff1: 'Y', rcitemcomment: 'JS 901' },
      { rcno: '902', rcmarkoff1: 'Y', rcitemcomment: expect.stringMatching(/^(JS 902\nKB 902|KB 902\nJS 902)$/) },
      { rcno: '903', rcmarkoff1: 'Y', rcitemcomment: 'KB 903', rccube: '1.5' },
    ];
    expect(officeItems).toMatchObject(expectedItems);
    for (const name of ['JS', 'KB']) {
      await switchToPhoneOf(name);
      expect(findAddedItems(await remcost.get({ rp: JOB }))).toMatchObject(expectedItems);
      await sync.sendRequest({ fileSync: true, silent: true }, 'withChanges');
      expect(await device.pendingChanges()).toEqual([]);
    }
    // Both photos belong to the item that has remained.
    const { riid } = officeItems[1] as { riid?: string };
    for (const name of ['JS', 'KB'])
      expect(await device.officeRows('File', { fidesc: `Crack ${name}` })).toMatchObject([{ fimref: riid }]);
  },
);
