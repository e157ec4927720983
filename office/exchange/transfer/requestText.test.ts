import { expect, test, vi } from 'vitest';
import { sync } from '#core/sync/sync';
import { web } from '#core/sync/wire/web';
import { database } from '#database/database';
import { startDevice } from '../testDevice';

const device = await startDevice();
await device.login('JS');

/** Without the outermost elements. Values that differ on each day are replaced by "…". */
async function readLastRequest(): Promise<string> {
  const [, body] = vi.mocked(web.post).mock.lastCall!;
  const text = await new Response(body).text();
  return text
    .replace(/<(syncID|SyncDate|SyncTime|SyncToken|LastUpdated)>[^<]+/g, '<$1>…')
    .replace(/^<TQConnect><MessageType><Daskarel>(.*)<\/Daskarel><\/MessageType><\/TQConnect>$/, '$1');
}

test('the text of a request never changes, not even by a letter, because offices with an old system read it, too', async () => {
  vi.spyOn(web, 'post');
  const [contactId] = await database.save('Custcon', { rpidnumber: 'R1', ccid: '7' }, { bypass: true });
  await database.save('Custcon', { tableID: contactId, ccname: 'Hale & Co 5%\u001d' });
  const [itemId] = await database.save('Remcost', { rpidnumber: 'R1', riid: '8', rcinvent: 'Y' }, { bypass: true });
  await database.del('Remcost', itemId!);
  await device.simulateFault({ plain: true });
  await device.send({ rpidnumber: 'R1', refreshCharges: true });
  expect(await readLastRequest()).toBe(
    '<User>104</User><userInit>JS</userInit><syncID>…</syncID><userDriven>Yes</userDriven><sendOnly>No</sendOnly>' +
      '<refreshCharges>Yes</refreshCharges><version></version><platform></platform><connectType>unknown</connectType>' +
      '<size>2</size><Jobs><Type>JobSync</Type><Rpid>R1</Rpid><LastSync>1</LastSync></Jobs><Geo></Geo><Vehicle></Vehicle>' +
      `<Records><Custcon><tableID>${contactId}</tableID><CCID>7</CCID><RNumber>R1</RNumber>` +
      '<Name>Hale &amp; Co 5&#37;</Name><SyncStatus>M</SyncStatus><SyncDate></SyncDate><SyncToken></SyncToken>' +
      `<SyncTime></SyncTime><LastUpdated>…</LastUpdated></Custcon><Reminvent><tableID>${itemId}</tableID><Rcid></Rcid>` +
      '<Riid>8</Riid><IsReminvent>Y</IsReminvent><Unique></Unique><RNumber>R1</RNumber><SyncStatus>D</SyncStatus>' +
      '</Reminvent></Records>',
  );

  // Rows that are sent directly have a shorter header.
  await sync.newSyncID('STOP');
  await sync.sendManual(true, { Chat: [{ chto: 'KB' }], Inventory: [{ inid: '5' }] });
  expect(await readLastRequest()).toBe(
    '<User>104</User><userInit>JS</userInit><syncID></syncID><userDriven>Yes</userDriven>' +
      '<connectType>unknown</connectType><version></version><platform></platform><Geo></Geo><Vehicle></Vehicle>' +
      '<Records><Chat><To>KB</To><SyncStatus>A</SyncStatus></Chat>' +
      '<Reminvent><Inid>5</Inid><SyncStatus>M</SyncStatus></Reminvent></Records>',
  );
});
