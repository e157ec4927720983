import { html } from 'lit';
import { translate } from '../scripts/core/session/translation';
import { icon } from '../scripts/core/view/icons';
import { page } from '../scripts/core/view/page';
import { comingForm, state } from '../scripts/forms/comingForm';

export default page(
  comingForm,
  () => html`
    <section class="card">
      <h2>${icon('tools')}<span>${state.title}</span></h2>
      <p class="empty">${translate('This page is still being built.')}</p>
    </section>`,
);
