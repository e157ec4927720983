import { computed, signal, untracked } from '@preact/signals-core';
import { type Db, database } from '#database/database';
import { fileTableVersion } from '#database/files/fileChanges';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { type FileSummary, file } from '#records/files/file';
import { events } from '#session/events';
import { reverseText } from '#session/language/translation';
import { groupBy } from '#values/lists';

/** A file has to match each key that is given. An empty text only matches files without this value. */
export interface FileOwner {
  rp?: string;
  table?: string;
  ref?: string | number;
  item?: string | number;
  type?: string;
  ddid?: string;
}

const columns = {
  rp: 'rpidnumber',
  table: 'fitable',
  ref: 'firef',
  item: 'fiitem',
  type: 'fitype',
  ddid: 'ddid',
} as const;
type OwnerKey = keyof typeof columns;

const fileSummaries = signal<readonly FileSummary[]>([]);

let lastRead: { db: Db; version: number } | undefined;
let pendingRead: Promise<void> | undefined;

const isUpToDate = (): boolean => fileTableVersion.value === lastRead?.version && lastRead.db === database.getDb();

async function readFileList(): Promise<void> {
  try {
    do {
      lastRead = { db: database.getDb(), version: fileTableVersion.value };
      fileSummaries.value = await file.readSummaries();
    } while (!isUpToDate());
  } finally {
    pendingRead = undefined;
  }
}

/** Outside of templates and effects, wait for this before `filesOf`. Otherwise, its result may be outdated. */
export async function loadFileList(): Promise<void> {
  if (!isUpToDate()) pendingRead ??= readFileList();
  await pendingRead;
}

// The next user must not see the files of the last one.
events.on('sessionReset', () => {
  lastRead = undefined;
  fileSummaries.value = [];
});

/** The two addresses of a job are called differently in its address book. Photos are found under both names. */
const addressBookNames = new Map([
  ['Uplift', 'Origin'],
  ['Delivery', 'Destination'],
]);

function normalizeValue(key: OwnerKey, value: unknown): unknown {
  // The server writes "Removal", the app "removal".
  if (key === 'table') return String(value).toLowerCase();
  if (key !== 'ref') return value;
  // The company may have its own word for "Uplift", such as "Collection". `reverseText` translates it back.
  const standardName = reverseText(String(value ?? ''));
  return addressBookNames.get(standardName) ?? standardName;
}

const joinValues = (keys: OwnerKey[], getValue: (key: OwnerKey) => unknown): string =>
  keys.map((key) => normalizeValue(key, getValue(key))).join('\n');

const groupFiles = (keys: OwnerKey[], files: readonly FileSummary[]): Map<string, FileSummary[]> =>
  groupBy(files, (row) => joinValues(keys, (key) => row[columns[key]]));

/**
 * `filesOf` groups the files for each combination of keys that is searched for, such as "rp,table,item". Otherwise, a
 * list of 5,000 items would search all files for each item.
 */
const fileIndex = computed(() => ({
  files: fileSummaries.value,
  groupsByKeys: new Map<string, Map<string, FileSummary[]>>(),
}));

/**
 * Returns the files without their content, the oldest first. A template or an `effect` that calls this function runs
 * again when a file changes.
 */
export function filesOf(owner: FileOwner): readonly FileSummary[] {
  if (!isUpToDate()) untracked(() => loadFileList().catch(file.err));
  const keys = (Object.keys(columns) as OwnerKey[]).filter((key) => owner[key] !== undefined);
  const { files, groupsByKeys } = fileIndex.value;
  const groups = groupsByKeys.get(keys.join()) ?? groupFiles(keys, files);
  groupsByKeys.set(keys.join(), groups);
  // A page may still use the temporary number of a new job ("rp"), although the server has given the job its final one.
  const ownerValue = (key: OwnerKey) => (key === 'rp' ? latestJobNumber(owner.rp) : owner[key]);
  return groups.get(joinValues(keys, ownerValue)) ?? [];
}

export const readFilesWithContent = (files: readonly FileSummary[]) =>
  file.get([{ name: 'tableID', op: 'in', val: files.map(({ tableID }) => tableID) }]);

export const fileCountOf = (owner: FileOwner): number => filesOf(owner).length;

/** Whether the file isn't a PDF. It may also be a letter or a spreadsheet. */
export const isImage = ({ fiencoding }: { fiencoding?: string }): boolean => !fiencoding?.includes('pdf');

export const isDisplayableImage = ({ fiencoding }: { fiencoding?: string }): boolean =>
  /image|jpe?g|png/i.test(fiencoding ?? '');
