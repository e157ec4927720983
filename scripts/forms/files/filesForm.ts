import { computed, signal, untracked } from '@preact/signals-core';
import { media } from '#core/media/media';
import { filesOf, isPicture, shelfIsRead } from '#core/media/stored/shelf';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/layers/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import { Marks } from '#core/view/lists/marks';
import type { PageEvent } from '#core/view/pages/page';
import { isHeld } from '#records/files/changeFile';
import type { FileLabel } from '#records/files/file';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { editPhoto } from './editPhoto';
import { exportFiles, markForSync, offerSync, resizePhoto } from './fileActions';

const groupings = {
  None: { by: () => 'Files' },
  Job: { by: 'rpidnumber' },
  Date: { by: 'fidateiso' },
} as const;

const files = new DataSource<FileLabel>({ group: groupings.None, search: ['fidesc', 'firef', 'rpidnumber'] });
const pictures = computed(() => files.rows.filter(isPicture));
const isCarousel = signal(false);
const grouping = signal<keyof typeof groupings>('None');
const ticked = new Marks<number>();
/** Marked for the next sync during this visit. */
const queued = new Marks<number>();

const tickedFiles = computed(() => files.inSight(ticked));

const tickable = computed(() => files.view.filter((row) => !isHeld(row)).map(({ tableID }) => tableID));
const areAllTicked = computed(() => tickable.value.length > 0 && tickable.value.every((id) => ticked.has(id)));

function groupBy(name: keyof typeof groupings | undefined): void {
  if (!name) return;
  grouping.value = name;
  files.arrange({ group: groupings[name] });
}

async function syncFiles(rows: readonly FileLabel[]): Promise<void> {
  await markForSync(rows);
  queued.set(rows.map(({ tableID }) => tableID));
  await offerSync();
}

const layout = (text: string, carousel: boolean): Command => ({
  text,
  pressed: () => isCarousel.value === carousel,
  run() {
    isCarousel.value = carousel;
  },
});

const hasTicks = () => tickedFiles.value.length > 0;

const commands: Command[] = [
  layout('List', false),
  layout('View', true),
  { text: 'Group', run: async () => groupBy(await choose(['None', 'Job', 'Date'])) },
  { text: 'Sync', shown: hasTicks, run: () => syncFiles(tickedFiles.value) },
  { text: 'Export', shown: hasTicks, run: async () => (await exportFiles(tickedFiles.value)) && ticked.clear() },
];

/** Changes when the office numbers a new job, and not with each other change of it. */
const jobNumber = computed(() => current.removal.rnumber);

async function show({ params, visit }: PageEvent): Promise<void> {
  const [isJob, isOpen] = [params.isJob === 'true', params.open === 'true'];
  const owner = bb.get('fileList');
  isCarousel.value = isOpen;
  await visit.keep(shelfIsRead());
  if (isJob && !owner) visit.follow(() => files.search(jobNumber.value));
  visit.follow(() => {
    const found = filesOf(owner || (isJob ? { rp: jobNumber.value } : {}));
    untracked(() => files.set(found.filter(({ fifilename }) => !fifilename.startsWith('Logo'))));
  });
}

function hide(): void {
  bb.del('fileList');
  files.clear();
  ticked.clear();
  queued.clear();
  groupBy('None');
}

/** The photos, signatures, reports and other files on the device. */
export const filesForm = {
  files,
  pictures,
  isCarousel,
  commands,
  ticked,
  queued,
  areAllTicked,
  show,
  hide,
  editPhoto,
  resizePhoto,
  open: ({ tableID }: FileLabel) => media.loadPhoto(tableID),
  syncSingle: (row: FileLabel) => syncFiles([row]),
  checkSelect: ({ tableID }: FileLabel, on: boolean) => ticked.set([tableID], on),
  updateAllRadios: (on: boolean) => ticked.set(tickable.value, on),
  heading: (value: string): string => (grouping.value === 'Date' ? dates.display(value) : value) || 'None',
};
