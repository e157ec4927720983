import { navigate } from '#core/navigation/navigate';
import { createRowLookup } from '#core/toolkit/editor/dynamicModal';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { Contact, DiaryEntry } from '#database/rows';
import { dateRange } from '#records/base/dateRange';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { setCurrentEntryAndJob } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { custcon } from '#records/jobs/custcon';
import { isSettingOn } from '#session/codes';
import { createState, current } from '#session/current';
import { dates } from '#session/formats/dates';
import * as addressListLookupTemplate from '#templates/diary/addressListLookupTemplate';
import { addDiaryEntry } from '../entry/addEntry';
import { diaryEntryFields } from '../entry/entryFields';

/** An empty text stands for all days. */
type Days = '' | 'today' | 'tomorrow';

const entries = new DataSource<DiaryEntry>({ sort: [{ by: 'dddateiso' }, { by: 'ddtime' }] });
const state = createState({ days: '' as Days, diary: 'All' });

function loadDiaryEntries(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  if (!jobNumber) return entries.load(Promise.resolve([]));
  // Diary entries store the first letter of their diary, such as "W" for "Warehouse".
  const diaryLetter = state.diary === 'All' ? '' : state.diary.charAt(0);
  const filter = {
    ...diary.wrapper(state.days), // the filter for these days
    rpidnumber: jobNumber,
    ...omitBlank({ diary: diaryLetter }),
    typeNot: 'File',
  };
  return entries.load(diary.waitForPendingStatusChanges().then(() => diary.get(filter)));
}

function showDays(days: Days): Promise<void> {
  state.days = days;
  return loadDiaryEntries();
}

async function chooseDiary(): Promise<void> {
  const names = (await code.getByType('Diary')).map(({ cdesc: name }) => name);
  const answer = await showActionSheet(['All', ...names.filter((name) => name && name !== 'NOT IN USE')]);
  if (!answer) return;
  state.diary = answer;
  await loadDiaryEntries();
}

async function add(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  const readAddresses = () => custcon.get({ rp: jobNumber, isDSPNot: 'Y' }); // without service providers
  const addressLookup = createRowLookup<Contact, DiaryEntry>(readAddresses, {
    column: 'cctype',
    template: addressListLookupTemplate,
  });
  const addressFields = [
    { text: 'From', value: 'ddfrom', type: 'area', getText: true, lookup: addressLookup },
    { text: 'To', value: 'ddto', type: 'area', getText: true, lookup: addressLookup },
  ] as const;
  const fields = [
    diaryEntryFields.dateField,
    ...diaryEntryFields.timeFields,
    ...diaryEntryFields.assignmentFields,
    diaryEntryFields.completedField,
    ...diaryEntryFields.estimateFields,
    ...addressFields,
    diaryEntryFields.commentsField,
    diaryEntryFields.detailsField,
    diaryEntryFields.jobField,
  ];
  const wasAdded = await addDiaryEntry(fields, { rpidnumber: jobNumber });
  if (wasAdded) await loadDiaryEntries();
}

const createDaysCommand = (text: string, days: Days): Command => ({
  text,
  caption: () => (days ? dates.toShort(dateRange(days).start) : 'Days'),
  pressed: () => state.days === days,
  run: () => showDays(days),
});

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, visible: () => isSettingOn('JobDiaryAddEnabled'), run: add },
  createDaysCommand('All', ''),
  createDaysCommand('Today', 'today'),
  createDaysCommand('Tomorrow', 'tomorrow'),
  { text: 'Diary', caption: () => state.diary, run: chooseDiary },
];

/** The page lists the entries of all people, not only the user's own. */
export const diaryForm = {
  entries,
  commands,

  show({ visit }: PageEvent): Promise<void> {
    visit.onSyncEnd(({ jobs: updatedJobs }) => updatedJobs.length && loadDiaryEntries());
    return showDays('');
  },

  async searchListSelect(entry: DiaryEntry): Promise<void> {
    if (!(await setCurrentEntryAndJob(entry))) return;
    const isOperation = /o/i.test(current.diary.dddiary);
    await navigate.toPage(isOperation ? 'diarySummary.html' : 'diaryDetails.html');
  },

  hide: () => entries.clear(),

  reset(): void {
    state.diary = 'All';
  },
};
