/*
 * Searches diary entries: the range buttons and the search box narrow the same entries that the
 * list below shows as cards, eight at first and in blocks of eight.
 */
import { html } from 'lit';
import { buttonGroup, toolbar } from '#core/view/controls/commands';
import { list, searchBox } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { diarySearchForm } from '#forms/diary/daily/diarySearchForm';
import * as template from '#templates/diary/diarySearchListTemplate';
import { emptyDiaryText } from '#templates/diary/entryParts';

const { entries, ranges, commands, clickList } = diarySearchForm;

/**
 * The mere presence of the parameter counts here, so an empty forcetitle also forces the title.
 */
export default page(
  diarySearchForm,
  { title: 'Diary', forceTitle: (params) => 'forcetitle' in params },
  () => html`
    <div id="diarySearchGroup" class="diaryBars">
      ${buttonGroup(ranges)}${searchBox(entries)}${toolbar(commands)}
    </div>
    ${list('diarySearchList', { rows: entries, template, onTap: clickList, className: 'cards', emptyText: emptyDiaryText, blockSize: 8, initialRows: 8 })}`,
);
