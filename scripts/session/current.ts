import { batch, signal } from '@preact/signals-core';
import { storage } from '#device/storage';
import { bb } from './bb';
import { events } from './events';
import { blankRow, type CodeRow, type DiaryRow, type RemovalRow } from './rows';

interface SyncLogin {
  username: string;
  /** Enciphered with the credential cipher. */
  password: string;
  salt: string;
}

export const blankUser = (): CodeRow =>
  blankRow<CodeRow>({ payid: '', ccode: '', cbranch: '', cstatus: '', cdaskarel: '', clanguage: '', cnumber: '' });
export const blankRemoval = (): RemovalRow => blankRow<RemovalRow>({ rnumber: '', rpid: '', rlast: '' });
export const blankDiary = (): DiaryRow => blankRow<DiaryRow>({ ddid: '' });

/** What a login brings and a logout takes away. */
const userDefaults = () => ({
  sync: { username: '', password: '', salt: '' } as SyncLogin,
  user: blankUser(),
  vehicle: blankUser(),
  removal: blankRemoval(),
  diary: blankDiary(),
  companyCode: storage.get('companyCode') ?? '',
  loginDate: storage.get('loginDate') ?? '',
  notification: false,
  jobCount: 0,
  syncCount: 0,
  barcodeReaderEnabled: false,
});

/** What lasts as long as the app runs, whoever is logged in. */
const deviceDefaults = () => ({
  deviceSize: 'medium' as 'small' | 'medium' | 'large',
  window: { height: 0, width: 0, keyboard: false },
  platform: { version: '', platform: '' },
  /** The user name typed for a first login, before there is a user. */
  loginUser: '',
});

export type Current = ReturnType<typeof userDefaults> & ReturnType<typeof deviceDefaults>;

/** Puts a signal behind each field: who reads one inside an `effect` is run again when the field is set. */
export function createState<T extends object>(initial: T): T {
  const record = {} as T;
  for (const key of Object.keys(initial) as (keyof T)[]) {
    const state = signal(initial[key]);
    Object.defineProperty(record, key, {
      enumerable: true,
      get: () => state.value,
      set: (value) => {
        state.value = value;
      },
    });
  }
  return record;
}

/**
 * The session record: who works, on which job and diary entry, on what device.
 * Set a field (or a changed copy of its record) to have it drawn anew; a change inside a record goes unseen.
 */
export const current: Current = createState({ ...userDefaults(), ...deviceDefaults() });

/** Forgets the user with all that he left behind; what the device is, and its codes, stay. */
export function setCurrentDefaults(): void {
  batch(() => Object.assign(current, userDefaults()));
  bb.clear();
  events.emit('sessionReset');
}

/** Names the user where the device keeps something of his: the list of staff may not know him yet. */
export const userKey = (): string => current.user.ccode || current.sync.username;

// Offered by name; the app itself has no caller.
export const getCurrentRemoval = (): RemovalRow => current.removal;
export const getCurrentDiary = (): DiaryRow => current.diary;

/** The diary entry that files and reviews belong to just now; empty while a screen works on a job as a whole. */
export const entryIdInEntryMode = (): string => (bb.get('isDiary') === true ? current.diary.ddid : '');

/** Makes a job current, or none; a diary entry of another job is no longer the current one. */
export function setRemoval(job: RemovalRow = blankRemoval()): void {
  batch(() => {
    current.removal = job;
    if (current.diary.rpidnumber !== job.rnumber) current.diary = blankDiary();
  });
}

/** Makes the first of these diary entries current. */
export function setDiary([entry]: readonly DiaryRow[] = []): void {
  current.diary = entry ?? blankDiary();
}
