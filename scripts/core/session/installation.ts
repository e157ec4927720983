import { device } from '../../device/device';
import { storage } from '../../device/storage';
import { cipher, KEY_NAME } from './cipher';
import { current } from './current';

const newKey = (): string => btoa(String.fromCharCode(...device.randomBytes(32)));

/** Who this device is to the office, whoever uses it. */
export const installation = {
  isSetUp: (): boolean => !!storage.get('companyCode') && !!storage.get(KEY_NAME),

  /** Before the first request. The key stays once there is one: stored passwords are read with it. */
  async setUp(companyCode: string, enrolmentKey = ''): Promise<void> {
    if (!storage.get(KEY_NAME)) await storage.setSecret(KEY_NAME, newKey());
    storage.set('companyCode', companyCode);
    storage.set('enrolmentKey', cipher.enc(enrolmentKey));
    current.companyCode = companyCode;
  },

  /** The password of a device that has no user yet. */
  enrolmentKey: (): string => cipher.dec(storage.get('enrolmentKey') ?? ''),
};
