/*
 * Lists the diary entries of the job, with the form's commands above. A tap hands the row to
 * searchListSelect, and the empty text is shared with the diary search.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { diaryForm } from '#forms/diary/job/diaryForm';
import * as template from '#templates/diary/diaryListTemplate';
import { emptyDiaryText } from '#templates/diary/entryParts';

const { entries, commands, searchListSelect } = diaryForm;

export default page(
  diaryForm,
  { title: 'Diary', forceTitle: true, needsJob: true },
  () => html`
    ${toolbar(commands)}
    ${list('diaryList', { rows: entries, template, onTap: searchListSelect, emptyText: emptyDiaryText })}`,
);
