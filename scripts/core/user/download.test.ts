/*
 * Checks which problem is reported when a company's first device can't be set up. `fetch` is
 * replaced by a mock, and the storage, database and network state are prepared once for all cases.
 * Each case then sets the address in the shared `config` and chooses the reply before it starts
 * the set-up.
 */
import type { Signal } from '@preact/signals-core';
import { beforeAll, expect, it, vi } from 'vitest';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { storage } from '#device/storage';
import { config } from '#session/config';
import { setUpDeviceForCompany } from './download';

const SERVER_URL = 'https://office.example';
const fetchMock = vi.fn<typeof fetch>();

beforeAll(async () => {
  storage.clear();
  await database.open();
  (network.state as Signal<NetworkState>).value = { connected: true, type: 'wifi' };
  // When the service address is empty, the expected address is that of the page, so the page needs
  // a fixed one.
  vi.stubGlobal('location', new URL('https://tavu.example'));
  vi.stubGlobal('fetch', fetchMock);
});

/** Simulates a server that replies, but doesn't allow pages of other addresses to read the reply (CORS). */
const replyUnreadably: typeof fetch = async (_, options) =>
  options?.mode === 'no-cors' ? new Response() : Promise.reject(new Error());
/**
 * Each call creates a new response, because the body of a response can only be read once.
 */
const replyWith =
  (text: string, status = 200): typeof fetch =>
  async () =>
    new Response(text, { status });

it.each<[mistake: string, serviceUrl: string, reply: typeof fetch | undefined, expectedText: string]>([
  ['the address isn’t a URL', 'office.example', undefined, 'must begin with "https://"'],
  ['the address doesn’t begin with https', 'http://office.example', undefined, 'must begin with "https://"'],
  ['no server replies', SERVER_URL, () => Promise.reject(new Error()), 'does not answer at %1'],
  ['the server replies with its start page', '', replyWith('<!doctype html>'), 'does not answer at %1'],
  ['a proxy can’t reach the server', SERVER_URL, replyWith('Bad gateway', 502), 'does not answer at %1'],
  ['the browser may not read the reply', SERVER_URL, replyUnreadably, 'CORS'],
  [
    'the database is down',
    SERVER_URL,
    replyWith('Unable to connect to the remote server'),
    'Your database is not responding.',
  ],
  [
    'the password is wrong',
    SERVER_URL,
    replyWith('FALSE The office knows no such name.'),
    'The username or password is incorrect.',
  ],
])(
  'when the first device is set up, the login page says what is wrong: %s',
  async (_, serviceUrl, reply, expectedText) => {
    Object.assign(config, { serviceUrl, companyCode: 'LATERN' });
    // Without the reset, the reply and the counted calls of the previous case would remain.
    fetchMock.mockReset();
    if (reply) fetchMock.mockImplementation(reply);
    const problem = await setUpDeviceForCompany({ username: 'JS', password: 'practice' });
    expect(problem?.text).toContain(expectedText);
    // The text keeps its "%1", and the address is passed separately as its parameter.
    if (expectedText.includes('%1'))
      expect(problem?.textParameter).toBe(`${serviceUrl || 'https://tavu.example'}/vantrelle.aspx`);
    // Cases without a reply have an unusable address, which must be rejected before any request is
    // sent. The other cases must send at least one.
    expect(fetchMock.mock.calls.length > 0).toBe(!!reply);
  },
);
