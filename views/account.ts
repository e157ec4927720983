import '#styles/work/account.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { accountForm } from '#forms/account/accountForm';
import { account, rows } from '#forms/account/accountList';
import { translate } from '#session/language/translation';
import * as costsListTemplate from '#templates/account/costsListTemplate';
import * as custinvdListTemplate from '#templates/account/custinvdListTemplate';

const charges = {
  id: 'custinvdList',
  template: custinvdListTemplate,
  none: 'No Charges',
  why: 'No Charges match the current search criteria',
};
const costs = {
  id: 'costsList',
  template: costsListTemplate,
  none: 'No Costs',
  why: 'No Costs match the current search criteria',
};

export default page(
  accountForm,
  { title: 'Account', forceTitle: ({ forcetitle }) => !!forcetitle, needsJob: true },
  () => {
    const { id, template, none, why } = account.isCosting ? costs : charges;
    const blank = html`<div class="empty"><h2>${translate(none)}</h2><p>${translate(why)}</p></div>`;
    return html`
      ${account.isClient || !account.job ? nothing : toolbar(accountForm.commands)}
      ${list(id, { rows, template, tap: account.isClient ? undefined : accountForm.tap, look: 'account', empty: '' })}
      ${rows.isFilled && !rows.rows.length ? blank : nothing}`;
  },
);
