import { storage } from '#device/storage';
import { varcheck } from '#values/varcheck';
import { type BlackboardValues, bb } from './bb';
import { current } from './current';

declare module './bb' {
  interface BlackboardValues {
    /** What the user has set by "Set Defaults". The pack methods are codes with commas between. */
    defaultCondition: string;
    defaultPackMethod: string;
    defaultPacker: string;
    /** Whether the user has set default values. All three may be empty. */
    hasItemDefaults: boolean;
    /** The packer that new items get until the user selects another room. */
    lastPacker: string;
    /** The codes of the pack methods of the last saved item. New items get them too. */
    lastPackMethod: string;
  }
}

const valueNames = [
  'defaultCondition',
  'defaultPackMethod',
  'defaultPacker',
  'hasItemDefaults',
  'lastPacker',
  'lastPackMethod',
] as const;

type NewItemValues = Partial<Pick<BlackboardValues, (typeof valueNames)[number]>>;

const STORAGE_KEY = 'newItemValues';

/** The values are for one user and one work day. */
const getUserAndDay = (): string => `${current.sync.username} ${current.loginDate}`;

/**
 * Sets values that new items of the inventory get. They are also stored, because the phone may end the app while the
 * user is packing.
 */
export function setNewItemValues(values: NewItemValues): void {
  for (const name of valueNames) bb.set(name, values[name] ?? bb.get(name));
  const allValues = Object.fromEntries(valueNames.map((name) => [name, bb.get(name)]));
  storage.set(STORAGE_KEY, JSON.stringify({ ...allValues, userAndDay: getUserAndDay() }));
}

/** Call this once the user is signed in, even if they had to enter their password because the app had ended. */
export function restoreNewItemValues(): void {
  const stored = (varcheck.isJSON(storage.get(STORAGE_KEY)) || {}) as NewItemValues & { userAndDay?: string };
  if (stored.userAndDay === getUserAndDay()) setNewItemValues(stored);
}

export const forgetNewItemValues = (): void => storage.remove(STORAGE_KEY);
