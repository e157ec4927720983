import { html } from 'lit';
import { page } from '#core/view/pages/page';
import { translate } from '#session/language/translation';

/** An empty page, to which menus of some offices still lead. The user enters payments on the account page. */
export default page({}, { title: 'Payment' }, () => html`<p class="empty">${translate('Under Construction ...')}</p>`);
