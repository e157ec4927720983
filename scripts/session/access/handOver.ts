import { storage } from '#device/storage';

const HANDED_OVER = 'handedOver';

/** Whether the phone was last seen in a customer's hands. What the device remembers of its user opens nothing then. */
export const isLeftWithCustomer = (): boolean => storage.get(HANDED_OVER) === 'true';

export const setLeftWithCustomer = (on: boolean): void =>
  on ? storage.set(HANDED_OVER, 'true') : storage.remove(HANDED_OVER);
