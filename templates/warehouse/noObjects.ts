import { html } from 'lit';
import { translate } from '#session/language/translation';

export const noObjects = (why: string) =>
  html`<div class="empty"><h2>${translate('No Objects')}</h2><p>${translate(why)}</p></div>`;
