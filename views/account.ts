/*
 * Shows the account lines of a job, as costs when accountState.isCosting is set and as charges
 * otherwise. A client gets the same rows without toolbar or tap handler, and the toolbar also
 * stays away while accountState has no job.
 */
import '#styles/work/account.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { accountForm } from '#forms/account/accountForm';
import { accountRows, accountState } from '#forms/account/accountList';
import * as template from '#templates/account/accountListTemplate';

const chargeList = {
  id: 'custinvdList',
  emptyText: ['No Charges', 'No Charges match the current search criteria'] as const,
};
const costList = {
  id: 'costsList',
  emptyText: ['No Costs', 'No Costs match the current search criteria'] as const,
};

export default page(
  accountForm,
  { title: 'Account', forceTitle: ({ forcetitle }) => !!forcetitle, needsJob: true },
  () => {
    // Chosen inside the render function, so the list's id and its empty texts switch together
    // whenever isCosting has changed before a render.
    const { id, emptyText } = accountState.isCosting ? costList : chargeList;
    return html`
      ${accountState.isClient || !accountState.job ? nothing : toolbar(accountForm.commands)}
      ${list(id, { rows: accountRows, template, onTap: accountState.isClient ? undefined : accountForm.tap, className: 'account', emptyText })}`;
  },
);
