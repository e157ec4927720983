import type { Signal } from '@preact/signals-core';
import { expect, it, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { type NetworkState, network } from '#device/network';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { checkConnection } from './connection';
import { lastSync } from './lastSync';
import { web } from './web';

const connect = (type: NetworkState['type']) => {
  (network.state as Signal<NetworkState>).value = { connected: type !== 'none', type };
};

function officeThat(reply: string | Error, hasSynced = true) {
  lastSync(hasSynced ? 'now' : 'reset');
  const post = vi.spyOn(web, 'post');
  if (reply instanceof Error) post.mockRejectedValue(reply);
  else post.mockResolvedValue(reply);
}

it.each([
  { reply: 'xTRUEx', works: true },
  { reply: 'FALSE', works: false, alerts: true },
  { reply: new Error('timeout'), works: false, alerts: true },
  { reply: 'FALSE', silent: true, works: true },
  { reply: 'FALSE', hasSynced: false, works: true },
  { reply: 'TRUE', wanted: 'cellular', works: false },
  { reply: 'TRUE', wanted: 'wifi', works: true },
])('on wifi: $reply, silent $silent, wanted $wanted, synced $hasSynced', async (check) => {
  fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'CheckDatabase', cvalue: 'Yes' })]);
  connect('wifi');
  officeThat(check.reply, check.hasSynced);
  expect(await checkConnection(check.silent, check.wanted)).toBe(check.works);
  expect([message.isOpen(), spinner.isSpinning()]).toEqual([check.alerts ?? false, false]);
  message.back();
});

it('without a network it asks once, however many ask, and "Ignore" holds until the app ends', async () => {
  connect('none');
  officeThat('TRUE');
  expect(await Promise.all([checkConnection(true), checkConnection()])).toEqual([false, false]);
  message.currentDialog()?.answer(2, '');
  expect(message.isOpen()).toBe(false);
  await new Promise((done) => setTimeout(done));
  expect(await checkConnection(true)).toBe(true);
});
