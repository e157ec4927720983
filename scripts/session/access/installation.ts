import { device } from '#device/device';
import { storage } from '#device/storage';
import { current } from '../current';
import { INSTALLATION_KEY } from './cipher';

const newKey = (): string => btoa(String.fromCharCode(...device.randomBytes(32)));

/** Who this device is to the office, whoever uses it. */
export const installation = {
  isSetUp: (): boolean => !!storage.get('companyCode') && !!storage.get(INSTALLATION_KEY),

  /** With the office's first yes. The key stays once there is one: stored passwords are read with it. */
  async setUp(companyCode: string): Promise<void> {
    if (!storage.get(INSTALLATION_KEY)) await storage.setSecret(INSTALLATION_KEY, newKey());
    storage.set('companyCode', companyCode);
    current.companyCode = companyCode;
  },
};
