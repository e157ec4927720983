import { storage } from '#device/storage';

const STORAGE_KEY = 'handedOver';

/** This is stored, so that the customer can't continue the session of the user after a restart of the app. */
export const isDeviceHandedToCustomer = (): boolean => storage.get(STORAGE_KEY) === 'true';

export const setDeviceHandedToCustomer = (isWithCustomer: boolean): void =>
  isWithCustomer ? storage.set(STORAGE_KEY, 'true') : storage.remove(STORAGE_KEY);
