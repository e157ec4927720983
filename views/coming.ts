import { html } from 'lit';
import { translate } from '../scripts/core/session/translation';
import { icon } from '../scripts/core/view/icons';
import { page } from '../scripts/core/view/page';
import { shell } from '../scripts/core/view/shellState';
import { comingForm, state } from '../scripts/forms/comingForm';

export default page(
  comingForm,
  () => html`
    <section class="card">
      <h2>${icon(state.icon)}<span>${translate(state.title)}</span></h2>
      <p class="empty">${translate('This page is not ready yet. It comes with one of the next versions.')}</p>
    </section>
    <button class="wide ${shell.workflow ? 'quiet' : ''}" @click=${comingForm.goBack}>${translate('Back')}</button>`,
);
