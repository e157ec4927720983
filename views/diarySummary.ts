/*
 * Shows a diary entry together with its job, followed by the summary sections. The notice for a
 * lacking entry waits until loading is done, whereas the sections are drawn in either case from
 * the summary object.
 */
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { diarySummaryForm } from '#forms/diary/summary/diarySummaryForm';
import { diarySummaryTemplate } from '#templates/diary/diarySummaryTemplate';
import { noEntryNotice } from '#templates/diary/entryParts';
import { summarySections } from '#templates/summary/summarySections';

const { state, summary, commands } = diarySummaryForm;

export default page(
  diarySummaryForm,
  { title: 'Diary Summary', forceTitle: true },
  () => html`
    ${toolbar(commands)}
    ${state.entry ? diarySummaryTemplate(state.entry, state.job) : state.isLoaded ? noEntryNotice() : nothing}
    ${summarySections(summary, 'diarySummary')}`,
);
