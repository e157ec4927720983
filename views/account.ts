import '#styles/work/account.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { accountForm } from '#forms/account/accountForm';
import { account, accountRows } from '#forms/account/accountList';
import * as template from '#templates/account/accountListTemplate';

const charges = {
  id: 'custinvdList',
  empty: ['No Charges', 'No Charges match the current search criteria'] as const,
};
const costs = {
  id: 'costsList',
  empty: ['No Costs', 'No Costs match the current search criteria'] as const,
};

export default page(
  accountForm,
  { title: 'Account', forceTitle: ({ forcetitle }) => !!forcetitle, needsJob: true },
  () => {
    const { id, empty } = account.isCosting ? costs : charges;
    return html`
      ${account.isClient || !account.job ? nothing : toolbar(accountForm.commands)}
      ${list(id, { rows: accountRows, template, onTap: account.isClient ? undefined : accountForm.tap, className: 'account', emptyText: empty })}`;
  },
);
