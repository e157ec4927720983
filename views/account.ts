import '#styles/work/account.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { accountForm } from '#forms/account/accountForm';
import { account, rows } from '#forms/account/accountList';
import * as costsListTemplate from '#templates/account/costsListTemplate';
import * as custinvdListTemplate from '#templates/account/custinvdListTemplate';

const charges = {
  id: 'custinvdList',
  template: custinvdListTemplate,
  empty: ['No Charges', 'No Charges match the current search criteria'] as const,
};
const costs = {
  id: 'costsList',
  template: costsListTemplate,
  empty: ['No Costs', 'No Costs match the current search criteria'] as const,
};

export default page(
  accountForm,
  { title: 'Account', forceTitle: ({ forcetitle }) => !!forcetitle, needsJob: true },
  () => {
    const { id, template, empty } = account.isCosting ? costs : charges;
    return html`
      ${account.isClient || !account.job ? nothing : toolbar(accountForm.commands)}
      ${list(id, { rows, template, tap: account.isClient ? undefined : accountForm.tap, look: 'account', empty })}`;
  },
);
