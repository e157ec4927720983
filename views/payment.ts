import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { translate } from '#session/language/translation';

/** Offices have menu entries that lead here. Payments are taken on the account screen. */
export default page({}, { title: 'Payment' }, () => html`<p class="empty">${translate('Under Construction ...')}</p>`);
