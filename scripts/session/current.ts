import { batch, signal } from '@preact/signals-core';
import { storage } from '#device/storage';
import { bb } from './bb';
import { events } from './events';
import { blankRow, type DiaryEntryRow, type JobRow, type ReferenceRow } from './rows';

interface SyncLogin {
  username: string;
  /** Is encrypted by `cipher`. */
  password: string;
  /** In spite of its name, the passphrase with which the password is encrypted. */
  salt: string;
}

/** Also stands for a missing vehicle. */
export const blankUser = (): ReferenceRow =>
  blankRow<ReferenceRow>({ payid: '', ccode: '', cbranch: '', cstatus: '', cdaskarel: '', clanguage: '', cnumber: '' });
export const blankRemoval = (): JobRow => blankRow<JobRow>({ rnumber: '', rpid: '', rlast: '' });
export const blankDiary = (): DiaryEntryRow => blankRow<DiaryEntryRow>({ ddid: '' });

/** These values are reset when the user signs out. */
const createUserDefaults = () => ({
  sync: { username: '', password: '', salt: '' } as SyncLogin,
  user: blankUser(),
  vehicle: blankUser(),
  removal: blankRemoval(), // the current job
  diary: blankDiary(), // the current diary entry
  companyCode: storage.get('companyCode') ?? '',
  loginDate: storage.get('loginDate') ?? '',
  notification: false, // whether the header shows the icon for new messages
  jobCount: 0,
  syncCount: 0,
  barcodeReaderEnabled: false,
});

/** These values stay when another user signs in. */
const createDeviceDefaults = () => ({
  deviceSize: 'medium' as 'small' | 'medium' | 'large',
  window: { height: 0, width: 0, keyboard: false },
  platform: { version: '', platform: '' },
  /** The user name that was entered for a first login, before there is a user. */
  loginUser: '',
});

export type Current = ReturnType<typeof createUserDefaults> & ReturnType<typeof createDeviceDefaults>;

/** When a property is set, each `effect` that has read this property runs again. So the screen is drawn again. */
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

/** To change a row, set the property to a changed copy. Otherwise, the screen isn't updated. */
export const current: Current = createState({ ...createUserDefaults(), ...createDeviceDefaults() });

/** The reference data and the values of the device stay. */
export function setCurrentDefaults(): void {
  batch(() => Object.assign(current, createUserDefaults()));
  bb.clear();
  events.emit('sessionReset');
}

/**
 * The name under which the device stores data of the current user. If the list of staff doesn't contain them yet, this
 * is the name with which they have signed in.
 */
export const currentUserKey = (): string => current.user.ccode || current.sync.username;

// The app doesn't use these functions yet. Keep them and their names.
export const getCurrentRemoval = (): JobRow => current.removal;
export const getCurrentDiary = (): DiaryEntryRow => current.diary;

/** Is empty while a page is about a whole job. */
export const diaryIdForNewFiles = (): string => (bb.get('isDiary') === true ? current.diary.ddid : '');

/** If the current diary entry belongs to another job, it is reset as well. */
export function setRemoval(job: JobRow = blankRemoval()): void {
  batch(() => {
    current.removal = job;
    if (current.diary.rpidnumber !== job.rnumber) current.diary = blankDiary();
  });
}

export function setDiary([entry]: readonly DiaryEntryRow[] = []): void {
  current.diary = entry ?? blankDiary();
}
