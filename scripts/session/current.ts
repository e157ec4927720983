import { batch, signal } from '@preact/signals-core';
import { storage } from '#device/storage';
import { bb } from './bb';
import { events } from './events';
import { blankRow, type DiaryEntryRow, type JobRow, type ReferenceRow } from './rows';

interface SyncLogin {
  username: string;
  /** Is encrypted by `cipher`. */
  password: string;
  salt: string;
}

/** Returns an empty row of the reference data, whose columns can be read if there is no user or no vehicle. */
export const blankUser = (): ReferenceRow =>
  blankRow<ReferenceRow>({ payid: '', ccode: '', cbranch: '', cstatus: '', cdaskarel: '', clanguage: '', cnumber: '' });
export const blankRemoval = (): JobRow => blankRow<JobRow>({ rnumber: '', rpid: '', rlast: '' });
export const blankDiary = (): DiaryEntryRow => blankRow<DiaryEntryRow>({ ddid: '' });

/** Returns the initial values of the session that belong to the user. They are set again when the user signs out. */
const createUserDefaults = () => ({
  sync: { username: '', password: '', salt: '' } as SyncLogin,
  user: blankUser(),
  vehicle: blankUser(),
  removal: blankRemoval(), // the current job
  diary: blankDiary(), // the current diary entry
  companyCode: storage.get('companyCode') ?? '',
  loginDate: storage.get('loginDate') ?? '',
  notification: false,
  jobCount: 0,
  syncCount: 0,
  barcodeReaderEnabled: false,
});

/** Returns the initial values of the session that belong to the device. They stay when another user signs in. */
const createDeviceDefaults = () => ({
  deviceSize: 'medium' as 'small' | 'medium' | 'large',
  window: { height: 0, width: 0, keyboard: false },
  platform: { version: '', platform: '' },
  /** The user name that was entered for a first login, before there is a user. */
  loginUser: '',
});

export type Current = ReturnType<typeof createUserDefaults> & ReturnType<typeof createDeviceDefaults>;

/**
 * Makes an object reactive: returns an object with the same properties, each backed by a signal. When a property is
 * set, each `effect` that has read this property runs again. So the screen is drawn again.
 */
export function createState<T extends object>(initial: T): T {
  const state = {} as T;
  for (const key of Object.keys(initial) as (keyof T)[]) {
    const property = signal(initial[key]);
    Object.defineProperty(state, key, {
      enumerable: true,
      get: () => property.value,
      set: (value) => {
        property.value = value;
      },
    });
  }
  return state;
}

/**
 * The session: the current user, job and diary entry, and the device. To change a row in it, set the property to a
 * changed copy. The screen isn't updated if the row itself is changed.
 */
export const current: Current = createState({ ...createUserDefaults(), ...createDeviceDefaults() });

/** Resets the session when the user signs out. The reference data and the values of the device stay. */
export function setCurrentDefaults(): void {
  batch(() => Object.assign(current, createUserDefaults()));
  bb.clear();
  events.emit('sessionReset');
}

/**
 * Returns the name under which the device stores data of the current user. If the list of staff doesn't contain them
 * yet, this is the name with which they have signed in.
 */
export const currentUserKey = (): string => current.user.ccode || current.sync.username;

// The app doesn't use these functions yet. Keep them and their names.
export const getCurrentRemoval = (): JobRow => current.removal;
export const getCurrentDiary = (): DiaryEntryRow => current.diary;

/**
 * Returns the ID of the diary entry to which new files and reviews belong. It is empty while a page is about a whole
 * job.
 */
export const diaryIdForNewFiles = (): string => (bb.get('isDiary') === true ? current.diary.ddid : '');

/** Makes a job the current one, or none. If the current diary entry belongs to another job, it is reset as well. */
export function setRemoval(job: JobRow = blankRemoval()): void {
  batch(() => {
    current.removal = job;
    if (current.diary.rpidnumber !== job.rnumber) current.diary = blankDiary();
  });
}

/** Makes the first of these diary entries the current one. If the list is empty, there is none. */
export function setDiary([entry]: readonly DiaryEntryRow[] = []): void {
  current.diary = entry ?? blankDiary();
}
