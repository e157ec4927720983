import type { SaveRow, TableName } from '#database/database';

export interface OfficeError {
  Error: string;
}

/** Received rows by the office's names of their tables, in local column names: inventory lines under `Reminvent`. */
export type Updates = { [T in TableName]?: SaveRow<T>[] } & {
  Reminvent?: SaveRow<'Remcost'>[];
  Tavu_Error?: OfficeError[];
};

/** What a request brought. Downloaded files stand under `File`, whole. */
export interface SyncResponse {
  /** True, or the office's refusal. */
  result: true | string;
  updates: Updates;
  /** The change-log rows that went with it. */
  sync: { tidList: number[] } | false;
}

/** What the last request of a caller left behind for him to read. */
const last = {
  data: undefined as SyncResponse | undefined,
  error: '',
  errors: [] as OfficeError[],
  repeat: false,
  sent: 0,
};

export const results = {
  set: (news: Partial<typeof last>): void => void Object.assign(last, news),

  /** Nothing from the start of a request until it has brought something. */
  getSyncData: (): SyncResponse | undefined => last.data,

  /** The office's words about a failure; "" when it said nothing, or was not reached. */
  getErrorMessage: (): string => last.error,
  getLastError: (): OfficeError[] => last.errors,
  clearLastError: (): void => void Object.assign(last, { errors: [] }),

  /** Whether the last send was cut short and more changes wait. */
  getVRepeatSync: (): boolean => last.repeat,
  setVRepeatSync: (repeat: boolean): void => void Object.assign(last, { repeat }),
  getRecordsSynced: (): number => last.sent,
};
