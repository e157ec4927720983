/*
 * Stands in for a page that is not ready, showing the title and icon held in the state of
 * comingForm. The title is passed as a function so that it is read when needed, not once at load.
 * Back is styled quietly during a workflow.
 */
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import { page } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import { comingForm, state } from '#forms/coming/comingForm';
import { translate } from '#session/language/translation';

export default page(
  comingForm,
  { title: () => state.title },
  () => html`
    <section class="card">
      <h2>${icon(state.icon)}<span>${translate(state.title)}</span></h2>
      <p class="empty">${translate('This page is not ready yet. It comes with one of the next versions.')}</p>
    </section>
    <button class="wide ${shell.workflow ? 'quiet' : ''}" @click=${comingForm.goBack}>${translate('Back')}</button>`,
);
