import { expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { applyUserCodes } from '#core/user/session';
import { code } from '#records/codes/code';
import { startDevice } from './testDevice';

const device = await startDevice();

const codeOf = async (ctype: string, ccode: string) => (await code.getByCode(ctype, ccode))[0]!;
const atOffice = async (rowid: string) => (await device.rows('Code')).find((row) => row.rowid === rowid)!;

async function signIn(name: string): Promise<void> {
  device.logout();
  await device.login(name);
  await applyUserCodes(name);
}

test("one user's unsent changes of codes outlast a colleague's downloads, and go as his own", async () => {
  const vase = (await code.getByType('Object')).find(({ clocation }) => clocation)!;
  const page = await codeOf('Setting', 'StartingPage');
  const choose = (cvalue: string) => code.save({ tableID: page.tableID, cvalue });

  await signIn('KB');
  await code.save({ tableID: vase.tableID, clocation: '' });
  await choose('Jobs');
  await signIn('JS');
  expect((await codeOf('Setting', 'StartingPage')).cvalue).toBe('');
  await choose('Diary');
  const codes = { ...sync.wrapper('Codes'), username: 'JS', password: 'practice', silent: true };
  expect((await sync.ask(codes)).outcome).toBe('done');
  expect((await codeOf('Object', vase.ccode)).clocation).toBe(vase.clocation);

  await signIn('KB');
  expect((await codeOf('Setting', 'StartingPage')).cvalue).toBe('Jobs');
  expect(await device.send()).toBe(true);
  expect(await device.pending()).toEqual([]);
  expect(await atOffice(vase.rowid)).toMatchObject({ clocation: '' });
});
