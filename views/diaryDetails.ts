/*
 * Shows one diary entry in full. While there is no entry, the notice about it waits until loading
 * has finished, so that it does not flash up beforehand.
 */
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { diaryDetailsForm } from '#forms/diary/details/diaryDetailsForm';
import { diaryDetailsTemplate } from '#templates/diary/diaryDetailsTemplate';
import { noEntryNotice } from '#templates/diary/entryParts';

const { state, commands } = diaryDetailsForm;

export default page(
  diaryDetailsForm,
  { title: 'Diary', forceTitle: true },
  () => html`
    ${toolbar(commands)}
    ${state.shownEntry ? diaryDetailsTemplate(state.shownEntry) : state.isLoaded ? noEntryNotice() : nothing}`,
);
