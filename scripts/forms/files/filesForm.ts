import { computed, signal, untracked } from '@preact/signals-core';
import { media } from '#core/media/media';
import { filesOf, isDisplayableImage, loadFileList } from '#core/media/stored/fileList';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import type { PageEvent } from '#core/view/pages/page';
import { isKeptOnDevice } from '#records/files/changeFile';
import type { FileSummary } from '#records/files/file';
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

const files = new DataSource<FileSummary>({ group: groupings.None, search: ['fidesc', 'firef', 'rpidnumber'] });
const pictures = computed(() => files.rows.filter(isDisplayableImage));
const isCarousel = signal(false);
const grouping = signal<keyof typeof groupings>('None');
const ticked = new ReactiveSet<number>();
/** The files that the user has marked for the next sync since they have opened the page. */
const queuedForSync = new ReactiveSet<number>();

const tickedFiles = computed(() => files.getVisibleTickedRows(ticked));

const tickableIds = computed(() =>
  files.visibleRows.filter((row) => !isKeptOnDevice(row)).map(({ tableID }) => tableID),
);
const areAllTicked = computed(() => tickableIds.value.length > 0 && tickableIds.value.every((id) => ticked.has(id)));

function groupBy(name: keyof typeof groupings | undefined): void {
  if (!name) return;
  grouping.value = name;
  files.setOptions({ group: groupings[name] });
}

async function syncFiles(rows: readonly FileSummary[]): Promise<void> {
  await markForSync(rows);
  queuedForSync.set(rows.map(({ tableID }) => tableID));
  await offerSync();
}

const layoutCommand = (text: string, carousel: boolean): Command => ({
  text,
  pressed: () => isCarousel.value === carousel,
  run() {
    isCarousel.value = carousel;
  },
});

const hasTicks = () => tickedFiles.value.length > 0;

const commands: Command[] = [
  layoutCommand('List', false),
  layoutCommand('View', true),
  { text: 'Group', run: async () => groupBy(await showActionSheet(['None', 'Job', 'Date'])) },
  { text: 'Sync', visible: hasTicks, run: () => syncFiles(tickedFiles.value) },
  { text: 'Export', visible: hasTicks, run: async () => (await exportFiles(tickedFiles.value)) && ticked.clear() },
];

/** An `effect` that reads this only runs again when the number changes. */
const jobNumber = computed(() => current.removal.rnumber);

async function show({ params, visit }: PageEvent): Promise<void> {
  const isJob = params.isJob === 'true';
  const owner = bb.get('fileList'); // whose files another page wants to show
  isCarousel.value = params.open === 'true';
  await visit.throwIfEnded(loadFileList());
  if (isJob && !owner) visit.addEffect(() => files.search(jobNumber.value));
  visit.addEffect(() => {
    const foundFiles = filesOf(owner || (isJob ? { rp: jobNumber.value } : {}));
    const isLogo = ({ fifilename: name }: FileSummary) => name.startsWith('Logo');
    untracked(() => files.set(foundFiles.filter((row) => !isLogo(row))));
  });
}

function hide(): void {
  bb.del('fileList');
  files.clear();
  ticked.clear();
  queuedForSync.clear();
  groupBy('None');
}

export const filesForm = {
  files,
  pictures,
  isCarousel,
  commands,
  ticked,
  queuedForSync,
  areAllTicked,
  show,
  hide,
  editPhoto,
  resizePhoto,
  open: ({ tableID }: FileSummary) => media.loadPhoto(tableID),
  syncSingle: (row: FileSummary) => syncFiles([row]),
  checkSelect: ({ tableID }: FileSummary, on: boolean) => ticked.set([tableID], on),
  updateAllRadios: (on: boolean) => ticked.set(tickableIds.value, on),
  groupHeading: (value: string): string => (grouping.value === 'Date' ? dates.display(value) : value) || 'None',
};
