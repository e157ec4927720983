import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { translate } from '#session/language/translation';

/** Backups are made on the login page. */
export default page(
  {},
  { title: 'Backup', forceTitle: true },
  () => html`<p class="empty">${translate('Under Construction ...')}</p>`,
);
