import { beforeEach, expect, test } from 'vitest';
import { storage } from '#device/storage';
import { cipher, passphrase } from './cipher';
import { installation } from './installation';

const PASSWORD = 'pässwörd "{1}", 密码';

beforeEach(() => storage.clear());

test('a password is unreadable in the envelope and comes back on either thread', async () => {
  await installation.setUp('demo');
  const envelope = cipher.enc(PASSWORD);
  expect(envelope).not.toContain('wörd');
  expect(cipher.enc(PASSWORD)).not.toBe(envelope);
  expect(cipher.dec(envelope)).toBe(PASSWORD);

  const salt = passphrase();
  storage.clear();
  expect(cipher.dec(envelope, salt)).toBe(PASSWORD);
  expect(cipher.dec(envelope)).toBe('');
});

test('what is missing, damaged or of another device reads as nothing', async () => {
  expect(cipher.enc(PASSWORD)).toBe('');
  await installation.setUp('demo');
  const envelope = cipher.enc(PASSWORD);
  for (const data of ['', '{}', PASSWORD, envelope.slice(0, -9), envelope.replace(/"ct":"./, '"ct":"')]) {
    expect(cipher.dec(data)).toBe('');
  }
  expect(cipher.dec(envelope, 'another')).toBe('');
});

test('setting up again keeps what was stored before readable', async () => {
  expect(installation.isSetUp()).toBe(false);
  await installation.setUp('demo');
  const envelope = cipher.enc(PASSWORD);
  await installation.setUp('other');
  expect(cipher.dec(envelope)).toBe(PASSWORD);
  expect([installation.isSetUp(), storage.get('companyCode')]).toEqual([true, 'other']);
});
