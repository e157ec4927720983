import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import type { Diary } from '#database/rows';
import type { DiaryPair } from '#records/diary/diary';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';
import { materials } from './materialsList';

const icons = [
  [/Survey|Inspection/, 'diary'],
  [/Carton|Pack/, 'packing'],
  [/Travel/, 'highway'],
  [/Cont/, 'drafts'],
  [/Uplift|Load/, 'received'],
  [/Delivery|Unpack/, 'sent'],
] as const;

const iconOf = ({ ddkeyaction, ddtype }: Diary): string =>
  icons.find(([kind]) => kind.test(ddkeyaction || ddtype))?.[1] ?? 'diary';

const states: Partial<Record<string, { text: string; drawing: string; look: string }>> = {
  Y: { text: 'Completed', drawing: 'finished', look: 'locked' },
  S: { text: 'Started', drawing: 'started', look: 'done' },
};

const when = ({ dddateiso, ddtime }: Diary): string =>
  joinWithDashes(dates.display(dddateiso), measures.displayTime(ddtime));

type Answer = { action?: Diary };

/** Asks for the action to add to, or to filter by. The answer has none for "All", and for the job as a whole. */
export function chooseTargetEntry(purpose: 'add' | 'filter'): Promise<Answer | undefined> {
  const rows = new DataSource<DiaryPair>({
    key: ({ diary }) => diary.tableID,
    sort: [{ by: ({ diary }) => diary.dddateiso, descending: true }, { by: ({ diary }) => diary.dddesc }],
    search: [({ diary }) => diary.dddesc, ({ diary }) => diary.rpidnumber, ({ removal }) => removal.rlast ?? ''],
  });
  const last = purpose === 'add' ? materials.lastEntry : materials.entryFilter;
  rows.set(materials.diaryEntries);
  rows.select(materials.diaryEntries.find(({ diary }) => diary.tableID === last?.tableID));
  // Without a job of its own, the screen knows by the action alone whose materials they are.
  const isOptional = purpose === 'add' && !!materials.job;
  const diaryRPListTemplate: RowTemplate<DiaryPair> = {
    rowClass: ({ diary }) => states[diary.ddcompleted]?.look ?? '',
    row(pair) {
      const { diary, removal } = pair;
      const state = states[diary.ddcompleted];
      return html`
        ${icon(iconOf(diary))}
        <div>
          <b>${translate(diary.dddesc)}</b>
          ${removal.rnumber ? html`<span class="sub">${diary.rpidnumber} - ${removal.rlast}</span>` : nothing}
          ${materials.job ? html`<span class="sub">${when(diary)}</span>` : nothing}
        </div>
        ${state ? html`<span class="state">${icon(state.drawing)}${translate(state.text)}</span>` : nothing}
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
  return modals.show<Answer>((close) => ({
    id: 'addActionsMaterials',
    title: 'Select Action',
    content: html`${list('materialsDiaryList', options)}`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'All', visible: purpose === 'filter', run: () => close({}) },
      { text: 'Select', enabled: isOptional || !!rows.selected, run: () => close({ action: rows.selected?.diary }) },
    ],
  }));
}
