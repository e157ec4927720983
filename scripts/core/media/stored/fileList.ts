import { computed, signal, untracked } from '@preact/signals-core';
import { type Db, database } from '#database/database';
import { fileTableVersion } from '#database/files/fileChanges';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { type FileSummary, file } from '#records/files/file';
import { events } from '#session/events';
import { reverseText } from '#session/language/translation';
import { groupBy } from '#values/lists';

/** Whose files: every key that is given must hold, so that an empty one finds only files that lack it too. */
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
type Key = keyof typeof columns;

const labels = signal<readonly FileSummary[]>([]);
let read: { db: Db; changes: number } | undefined;
let reading: Promise<void> | undefined;

const isFresh = (): boolean => fileTableVersion.value === read?.changes && read.db === database.getDb();

/** However many changes come during one read, one more read follows. */
async function catchUp(): Promise<void> {
  try {
    do {
      read = { db: database.getDb(), changes: fileTableVersion.value };
      labels.value = await file.readSummaries();
    } while (!isFresh());
  } finally {
    reading = undefined;
  }
}

/** Comes back when `filesOf` knows all that is stored: until the first read it knows nothing. */
export async function loadFileList(): Promise<void> {
  if (!isFresh()) reading ??= catchUp();
  await reading;
}

// The next user sees nothing of the last one's files, not even for a moment.
events.on('sessionReset', () => {
  read = undefined;
  labels.value = [];
});

/** Among the contacts, the two ends of a job have other names than in the job, and the company may have its own. */
const ends = new Map([
  ['Uplift', 'Origin'],
  ['Delivery', 'Destination'],
]);

/** The office writes "Removal" where the device writes "removal". */
function spelled(key: Key, value: unknown): unknown {
  if (key === 'table') return String(value).toLowerCase();
  if (key !== 'ref') return value;
  const name = reverseText(String(value ?? ''));
  return ends.get(name) ?? name;
}

const joined = (keys: Key[], value: (key: Key) => unknown): string =>
  keys.map((key) => spelled(key, value(key))).join('\n');

const sortInto = (keys: Key[], rows: readonly FileSummary[]): Map<string, FileSummary[]> =>
  groupBy(rows, (row) => joined(keys, (key) => row[columns[key]]));

/** Five thousand rows ask for their count, all in the same way: the files are sorted once for each way of asking. */
const sorted = computed(() => ({ rows: labels.value, ways: new Map<string, Map<string, FileSummary[]>>() }));

/** The owner's files without their content, oldest first. Read while drawing, they follow every change. */
export function filesOf(owner: FileOwner): readonly FileSummary[] {
  if (!isFresh()) untracked(() => loadFileList().catch(file.err));
  const keys = (Object.keys(columns) as Key[]).filter((key) => owner[key] !== undefined);
  const { rows, ways } = sorted.value;
  const piles = ways.get(keys.join()) ?? sortInto(keys, rows);
  ways.set(keys.join(), piles);
  return piles.get(joined(keys, (key) => (key === 'rp' ? latestJobNumber(owner.rp) : owner[key]))) ?? [];
}

/** The same files with their content. */
export const readWithContent = (files: readonly FileSummary[]) =>
  file.get([{ name: 'tableID', op: 'in', val: files.map(({ tableID }) => tableID) }]);

export const photoCount = (owner: FileOwner): number => filesOf(owner).length;

export const isImage = ({ fiencoding }: { fiencoding?: string }): boolean => !fiencoding?.includes('pdf');

/** What a browser can draw: the office also sends letters and tables, which are no PDF either. */
export const isDisplayableImage = ({ fiencoding }: { fiencoding?: string }): boolean =>
  /image|jpe?g|png/i.test(fiencoding ?? '');
