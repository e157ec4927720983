import { html } from 'lit';
import { modals } from '#core/view/layers/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { Diary } from '#database/rows';
import type { DiaryPair } from '#records/diary/diary';
import { diaryRPListTemplate } from '#templates/materials/diaryRPListTemplate';
import { materials } from './materialsList';

type Answer = { action?: Diary };

/** Asks for the action to add to, or to filter by. The answer has none for "All", and for the job as a whole. */
export function pickAction(purpose: 'add' | 'filter'): Promise<Answer | undefined> {
  const rows = new DataSource<DiaryPair>({
    key: ({ diary }) => diary.tableID,
    sort: [{ by: ({ diary }) => diary.dddateiso, descending: true }, { by: ({ diary }) => diary.dddesc }],
    search: [({ diary }) => diary.dddesc, ({ diary }) => diary.rpidnumber, ({ removal }) => removal.rlast ?? ''],
  });
  const last = purpose === 'add' ? materials.action : materials.actionFilter;
  rows.set(materials.actions);
  rows.select(materials.actions.find(({ diary }) => diary.tableID === last?.tableID));
  // Without a job of its own, the screen knows by the action alone whose materials they are.
  const isOptional = purpose === 'add' && !!materials.job;
  const options = {
    rows,
    template: diaryRPListTemplate(!!materials.job, (pair) => rows.isSelected(pair)),
    tap: (pair: DiaryPair) => rows.select(pair),
    searchable: true,
    empty: 'There is nothing to choose from.',
  };
  return modals.show<Answer>((close) => ({
    id: 'addActionsMaterials',
    title: 'Select Action',
    content: html`${list('materialsDiaryList', options)}`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'All', shown: purpose === 'filter', run: () => close({}) },
      { text: 'Select', enabled: isOptional || !!rows.selected, run: () => close({ action: rows.selected?.diary }) },
    ],
  }));
}
