import type { Signal } from '@preact/signals-core';
import { expect, it, vi } from 'vitest';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { type NetworkState, network } from '#device/network';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import { checkConnection } from './connection';
import { lastSync } from './lastSync';
import { web } from './web';

const simulateNetwork = (type: NetworkState['type']) => {
  (network.state as Signal<NetworkState>).value = { connected: type !== 'none', type };
};

function mockServer(reply: string | Error, hasReceivedCodes = true) {
  lastSync(hasReceivedCodes ? 'now' : 'reset');
  const post = vi.spyOn(web, 'post');
  if (reply instanceof Error) post.mockRejectedValue(reply);
  else post.mockResolvedValue(reply);
}

it.each([
  { reply: 'xTRUEx', isConnected: true },
  { reply: 'FALSE', isConnected: false, showsAlert: true },
  { reply: new Error('timeout'), isConnected: false, showsAlert: true },
  { reply: 'FALSE', silent: true, isConnected: true },
  { reply: 'FALSE', hasReceivedCodes: false, isConnected: true },
  { reply: 'TRUE', requiredType: 'cellular', isConnected: false },
  { reply: 'TRUE', requiredType: 'wifi', isConnected: true },
])(
  'on Wi-Fi, the connection check returns $isConnected for the server’s reply "$reply" (silent: $silent, required network: $requiredType, has received reference data: $hasReceivedCodes)',
  async (testCase) => {
    fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'CheckDatabase', cvalue: 'Yes' })]);
    simulateNetwork('wifi');
    mockServer(testCase.reply, testCase.hasReceivedCodes);
    expect(await checkConnection(testCase.silent, testCase.requiredType)).toBe(testCase.isConnected);
    expect([message.isOpen(), spinner.isSpinning()]).toEqual([testCase.showsAlert ?? false, false]);
    message.back();
  },
);

it('without a network, several checks show one alert, and "Ignore" lets all later checks pass', async () => {
  simulateNetwork('none');
  mockServer('TRUE');
  expect(await Promise.all([checkConnection(true), checkConnection()])).toEqual([false, false]);
  message.currentDialog()?.answer(2, '');
  expect(message.isOpen()).toBe(false);
  await new Promise((resolve) => setTimeout(resolve));
  expect(await checkConnection(true)).toBe(true);
});
