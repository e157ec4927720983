import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { DiaryEntry } from '#database/rows';
import type { DiaryPair } from '#records/diary/diary';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { materialsState } from './materialsList';

const iconsByType = [
  [/Survey|Inspection/, 'diary'],
  [/Carton|Pack/, 'packing'],
  [/Travel/, 'highway'],
  [/Cont/, 'drafts'],
  [/Uplift|Load/, 'received'],
  [/Delivery|Unpack/, 'sent'],
] as const;

const iconOf = ({ ddkeyaction: generalType, ddtype: type }: DiaryEntry): string =>
  iconsByType.find(([pattern]) => pattern.test(generalType || type))?.[1] ?? 'diary';

const progressStates: Partial<Record<string, { text: string; iconName: string; className: string }>> = {
  Y: { text: 'Completed', iconName: 'finished', className: 'locked' },
  S: { text: 'Started', iconName: 'started', className: 'done' },
};

const formatDateAndTime = ({ dddateiso: day, ddtime: startTime }: DiaryEntry): string =>
  joinWithDashes(dates.display(day), measures.displayTime(startTime));

/** Without a diary entry, the user has chosen the whole job, or "All". */
type EntryChoice = { diaryEntry?: DiaryEntry };

/** Returns undefined if the user cancels. */
export function chooseTargetEntry(purpose: 'add' | 'filter'): Promise<EntryChoice | undefined> {
  const rows = new DataSource<DiaryPair>({
    key: ({ diary }) => diary.tableID,
    sort: [{ by: ({ diary }) => diary.dddateiso, descending: true }, { by: ({ diary }) => diary.dddesc }],
    search: [({ diary }) => diary.dddesc, ({ diary }) => diary.rpidnumber, ({ removal }) => removal.rlast ?? ''],
  });
  const preselectedEntry = purpose === 'add' ? materialsState.lastDiaryEntry : materialsState.diaryEntryFilter;
  rows.set(materialsState.diaryEntries);
  rows.select(materialsState.diaryEntries.find(({ diary }) => diary.tableID === preselectedEntry?.tableID));
  // Materials can belong to a whole job. But if the page shows all jobs of the day, the diary entry determines the job.
  const isChoiceOptional = purpose === 'add' && !!materialsState.job;
  const diaryRPListTemplate: RowTemplate<DiaryPair> = {
    rowClass: ({ diary }) => progressStates[diary.ddcompleted]?.className ?? '',
    row(pair) {
      const { diary, removal: job } = pair;
      const { dddesc: action, ddcompleted: progress, rpidnumber: jobNumber } = diary;
      const state = progressStates[progress];
      return html`
        ${icon(iconOf(diary))}
        <div>
          <b>${translate(action)}</b>
          ${job.rnumber ? html`<span class="sub">${jobNumber} - ${job.rlast}</span>` : nothing}
          ${materialsState.job ? html`<span class="sub">${formatDateAndTime(diary)}</span>` : nothing}
        </div>
        ${state ? html`<span class="state">${icon(state.iconName)}${translate(state.text)}</span>` : nothing}
        ${rows.isSelected(pair) ? icon('check') : nothing}`;
    },
  };
  const options = {
    rows,
    template: diaryRPListTemplate,
    onTap: (pair: DiaryPair) => rows.select(pair),
    searchable: true,
    emptyText: 'There is nothing to choose from.',
  };
  return modals.show<EntryChoice>((close) => ({
    id: 'addActionsMaterials',
    title: 'Select Action',
    content: html`${list('materialsDiaryList', options)}`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'All', visible: purpose === 'filter', run: () => close({}) },
      {
        text: 'Select',
        enabled: isChoiceOptional || !!rows.selected,
        run: () => close({ diaryEntry: rows.selected?.diary }),
      },
    ],
  }));
}
