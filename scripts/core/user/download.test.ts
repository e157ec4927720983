import type { Signal } from '@preact/signals-core';
import { beforeAll, expect, it, vi } from 'vitest';
import { database } from '#database/database';
import { type NetworkState, network } from '#device/network';
import { storage } from '#device/storage';
import { config } from '#session/config';
import { receiveCodes } from './download';

const office = 'https://office.example';
const ask = vi.fn<typeof fetch>();

beforeAll(async () => {
  storage.clear();
  await database.open();
  (network.state as Signal<NetworkState>).value = { connected: true, type: 'wifi' };
  vi.stubGlobal('location', new URL('https://tavu.example'));
  vi.stubGlobal('fetch', ask);
});

/** To a page of another address, a server that allows it nothing looks like none. */
const hidden: typeof fetch = async (_, way) => (way?.mode === 'no-cors' ? new Response() : Promise.reject(new Error()));
const says =
  (text: string, status = 200): typeof fetch =>
  async () =>
    new Response(text, { status });

it.each<[slip: string, serviceUrl: string, answer: typeof fetch | undefined, told: string]>([
  ['no address', 'office.example', undefined, 'must begin with "https://"'],
  ['no https', 'http://office.example', undefined, 'must begin with "https://"'],
  ['nobody there', office, () => Promise.reject(new Error()), 'does not answer at %1'],
  ['a start page in its place', '', says('<!doctype html>'), 'does not answer at %1'],
  ['a proxy without its office', office, says('Bad gateway', 502), 'does not answer at %1'],
  ['answers that the browser may not read', office, hidden, 'CORS'],
  ['its database is down', office, says('Unable to connect to the remote server'), 'Your database is not responding.'],
  ['a wrong password', office, says('FALSE The office knows no such name.'), 'The username or password is incorrect.'],
])('the first phone tells what is wrong with the setting-up: %s', async (_, serviceUrl, answer, told) => {
  Object.assign(config, { serviceUrl, companyCode: 'LATERN' });
  ask.mockReset();
  if (answer) ask.mockImplementation(answer);
  const problem = await receiveCodes({ username: 'JS', password: 'practice' });
  expect(problem?.text).toContain(told);
  if (told.includes('%1')) expect(problem?.name).toBe(`${serviceUrl || 'https://tavu.example'}/vantrelle.aspx`);
  expect(ask.mock.calls.length > 0).toBe(!!answer);
});
