import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import { network } from '#device/network';
import { isPricePending } from '#records/account/prices';
import { reloadCurrentJob } from '#records/diary/currentJob';
import { updateJobTotals } from '#records/jobs/jobTotals';
import { getParameter, getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';
import {
  accountRows,
  accountState,
  clearAccount,
  loadAccount,
  resetDisplayOptions,
  setCurrentInvoice,
} from './accountList';
import type { AccountRow } from './accountRows';
import { addCharges } from './lines/addLines';
import { addChargesFromAnswers } from './lines/autoCalc';
import { editCharge, editCost } from './lines/lineEditor';
import { addJTC } from './office/jobTypeCreator';
import { refreshCharges } from './office/refreshCharges';
import { editBilling } from './payments/billing';
import { launchPaymentPortal } from './payments/portal';
import { addReceipt } from './payments/receipt';

const isShowingInvoices = (): boolean => !accountState.isCosting;
const canEdit = (): boolean => accountState.isCosting || isSettingOn('JobChargesEditable');

async function chooseTaxDisplay(): Promise<void> {
  const answer = await showActionSheet(['Show Ex Tax', 'Show Inc Tax']);
  if (answer) accountState.taxDisplay = answer === 'Show Ex Tax' ? 'Ex Tax' : 'Inc Tax';
}

const ONE_LINE = 'Show One Invoice Line';
const ALL_LINES = 'Show All Invoice Lines';

async function chooseLineDisplay(choices: string[]): Promise<void> {
  const answer = await showActionSheet(choices);
  if (!answer) return;
  accountState.isCollapsed = answer === ONE_LINE;
  await loadAccount();
}

async function addPayment(): Promise<void> {
  await addReceipt(accountState.job);
  await loadAccount();
}

/** The volume of the job is updated from the inventory first, because the price depends on it. */
async function addJobTypeCharges(): Promise<void> {
  await updateJobTotals(current.removal.tableID);
  await reloadCurrentJob();
  await addJTC();
  await loadAccount();
}

function findInvoiceNumber(): string | undefined {
  const { invoices, currentGroup: selectedKey } = accountState;
  return invoices.find(({ ciinv: invoiceKey }) => invoiceKey === selectedKey)?.cihinvoice;
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, visible: canEdit, run: addCharges },
  {
    text: 'Details',
    visible: () => isShowingInvoices() && isSettingOn('JobAccountDetailsEditable'),
    run: () => editBilling(accountState.job),
  },
  { text: 'Job Type', visible: () => isShowingInvoices() && isSettingOn('JTCEnabled'), run: addJobTypeCharges },
  { text: 'Receipt', visible: isShowingInvoices, run: addPayment },
  { text: () => accountState.taxDisplay, run: chooseTaxDisplay },
  {
    text: 'Show',
    visible: () => isShowingInvoices() && !isSettingOn('AccountHideShowBtn'),
    run: () => chooseLineDisplay([ONE_LINE, ALL_LINES]),
  },
  {
    text: 'Payment Portal',
    visible: () => !!getSetting('PaymentPortal').value,
    run: () => launchPaymentPortal(accountState.job, findInvoiceNumber()),
  },
  {
    text: 'Auto Calc',
    visible: () => isShowingInvoices() && !!getSetting('ChargeCalc').value,
    run: addChargesFromAnswers,
  },
  { text: 'Refresh', icon: 'refresh', run: () => refreshCharges() },
];

function rowCommands({ kind, tableID }: AccountRow): Command[] {
  if (kind === 'oneLine') return [{ text: 'Show All', run: () => chooseLineDisplay([ALL_LINES]) }];
  if (!tableID || !canEdit()) return [];
  return [
    {
      text: 'Edit',
      icon: 'compose',
      run: () => (accountState.isCosting ? editCost : editCharge)(tableID).then(loadAccount),
    },
  ];
}

function tap(row: AccountRow): void {
  if (!['line', 'oneLine', 'noCharges'].includes(row.kind)) return;
  setCurrentInvoice(row.group);
  accountRows.toggleSelected(row);
}

export const accountForm = {
  commands,
  rowCommands,
  tap,
  hasDateColumn: (): boolean => getParameter('ShowInvDetailsDate') === 'Y',

  async show({ params, visit }: PageEvent) {
    clearAccount();
    accountState.job = current.removal.rnumber;
    accountState.isCosting = !!params.costing;
    accountState.isClient = params.isClient === 'true';
    accountState.onlyDay = (isSettingOn('DiaryInvoiceDate') && current.diary.dddateiso) || '';
    accountState.taxDisplay = getSetting('AccountTax').value || accountState.taxDisplay;
    await visit.loadNowAndAfterSync(loadAccount);
  },

  beforeHide(): void {
    const lacksPrices = !accountState.isClient && accountState.charges.some(isPricePending);
    const isOnline = network.state.value.connected;
    if (lacksPrices && isOnline) void attempt('Refresh', () => refreshCharges({ isDue: true }));
  },

  hide: clearAccount,
  reset: resetDisplayOptions,
};
