import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { translate } from '#session/language/translation';

/** An empty page, to which menus of some offices still lead. Backups are exported on the login page. */
export default page(
  {},
  { title: 'Backup', forceTitle: true },
  () => html`<p class="empty">${translate('Under Construction ...')}</p>`,
);
