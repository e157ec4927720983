import { beforeEach, expect, test } from 'vitest';
import { storage } from '#device/storage';
import { cipher, passphrase } from './cipher';
import { installation } from './installation';

const PASSWORD = 'pässwörd "{1}", 密码';

beforeEach(() => storage.clear());

test('an encrypted password can’t be read, and is decrypted with the device’s storage or its passphrase', async () => {
  await installation.setUp('demo');
  const encryptedPassword = cipher.enc(PASSWORD);
  expect(encryptedPassword).not.toContain('wörd');
  expect(cipher.enc(PASSWORD)).not.toBe(encryptedPassword);
  expect(cipher.dec(encryptedPassword)).toBe(PASSWORD);

  const salt = passphrase();
  storage.clear();
  expect(cipher.dec(encryptedPassword, salt)).toBe(PASSWORD);
  expect(cipher.dec(encryptedPassword)).toBe('');
});

test('a password that is missing, damaged or from another device is decrypted to an empty text', async () => {
  expect(cipher.enc(PASSWORD)).toBe('');
  await installation.setUp('demo');
  const encryptedPassword = cipher.enc(PASSWORD);
  const damagedPasswords = [encryptedPassword.slice(0, -9), encryptedPassword.replace(/"ct":"./, '"ct":"')];
  for (const text of ['', '{}', PASSWORD, ...damagedPasswords]) {
    expect(cipher.dec(text)).toBe('');
  }
  expect(cipher.dec(encryptedPassword, 'another')).toBe('');
});

test('stored passwords can still be decrypted after the device was set up again', async () => {
  expect(installation.isSetUp()).toBe(false);
  await installation.setUp('demo');
  const encryptedPassword = cipher.enc(PASSWORD);
  await installation.setUp('other');
  expect(cipher.dec(encryptedPassword)).toBe(PASSWORD);
  expect([installation.isSetUp(), storage.get('companyCode')]).toEqual([true, 'other']);
});
