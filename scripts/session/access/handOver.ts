import { storage } from '#device/storage';

const STORAGE_KEY = 'handedOver';

/**
 * Whether the user has handed the phone to a customer and hasn't got it back yet. Even if the app is restarted, the
 * customer then can't continue the session of the user.
 */
export const isDeviceHandedToCustomer = (): boolean => storage.get(STORAGE_KEY) === 'true';

export const setDeviceHandedToCustomer = (isWithCustomer: boolean): void =>
  isWithCustomer ? storage.set(STORAGE_KEY, 'true') : storage.remove(STORAGE_KEY);
