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

/** Whether the page shows the charges of the job, not the cost options of an offer. */
const isShowingInvoices = (): boolean => !accountState.isCosting;
const canEdit = (): boolean => accountState.isCosting || isSettingOn('JobChargesEditable');

async function chooseTaxDisplay(): Promise<void> {
  const answer = await showActionSheet(['Show Ex Tax', 'Show Inc Tax']);
  if (answer) accountState.taxDisplay = answer === 'Show Ex Tax' ? 'Ex Tax' : 'Inc Tax';
}

const ONE_LINE = 'Show One Invoice Line';
const ALL_LINES = 'Show All Invoice Lines';

/** Lets the user choose whether the lines that belong together are shown as one line. */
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

/**
 * Lets the server calculate the charges for a type of job, such as a local move. The volume of the job is updated from
 * the inventory first, because the price depends on it.
 */
async function addJobTypeCharges(): Promise<void> {
  await updateJobTotals(current.removal.tableID);
  await reloadCurrentJob();
  await addJTC();
  await loadAccount();
}

/** Returns the number of the selected invoice, as the customer reads it. */
function findInvoiceNumber(): string | undefined {
  const { invoices, currentGroup: selectedKey } = accountState;
  return invoices.find(({ ciinv: invoiceKey }) => invoiceKey === selectedKey)?.cihinvoice;
}

/**
 * The buttons above the invoices or cost options of a job. The settings of the company decide which ones are shown.
 */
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

/** Returns the buttons that appear below a charge or cost after a tap on its row. */
function rowCommands({ kind, tableID }: AccountRow): Command[] {
  // This row stands for several charges of an invoice, which it hides.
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

/** Opens or closes the buttons of a row, and makes its invoice the current one. Totals don't react to a tap. */
function tap(row: AccountRow): void {
  if (!['line', 'oneLine', 'noCharges'].includes(row.kind)) return;
  setCurrentInvoice(row.group);
  accountRows.toggleSelected(row);
}

/**
 * The account page of a job. It shows the invoices with their charges, or with the parameter `costing` the cost options
 * of an offer. With `isClient`, the customer is looking at the page.
 */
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

  /** When the user leaves the page, offers to fetch missing prices from the server, unless a customer is looking. */
  beforeHide(): void {
    const lacksPrices = !accountState.isClient && accountState.charges.some(isPricePending);
    const isOnline = network.state.value.connected;
    // `isDue`: the question says that prices are missing.
    if (lacksPrices && isOnline) void attempt('Refresh', () => refreshCharges({ isDue: true }));
  },

  hide: clearAccount,
  reset: resetDisplayOptions,
};
