import { device } from '#device/device';
import { storage } from '#device/storage';
import { current } from '../current';
import { INSTALLATION_KEY } from './cipher';

const createKey = (): string => btoa(String.fromCharCode(...device.randomBytes(32)));

/** What the device needs before anybody can sign in: the code of the company, and a key to encrypt passwords. */
export const installation = {
  isSetUp: (): boolean => !!storage.get('companyCode') && !!storage.get(INSTALLATION_KEY),

  /**
   * Call this after the first successful login on this device. An existing key is kept, because the stored passwords
   * are encrypted with it.
   */
  async setUp(companyCode: string): Promise<void> {
    if (!storage.get(INSTALLATION_KEY)) await storage.setSecret(INSTALLATION_KEY, createKey());
    storage.set('companyCode', companyCode);
    current.companyCode = companyCode;
  },
};
