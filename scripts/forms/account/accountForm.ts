import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import { network } from '#device/network';
import { isPricePending } from '#records/account/prices';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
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
const isCharging = (): boolean => !accountState.isCosting;
const canEdit = (): boolean => accountState.isCosting || isSettingOn('JobChargesEditable');

async function chooseTax(): Promise<void> {
  const answer = await choose(['Show Ex Tax', 'Show Inc Tax']);
  if (answer) accountState.taxDisplay = answer === 'Show Ex Tax' ? 'Ex Tax' : 'Inc Tax';
}

const ONE_LINE = 'Show One Invoice Line';
const ALL_LINES = 'Show All Invoice Lines';

/** Lets the user choose whether the lines that belong together are shown as one line. */
async function chooseLineDisplay(choices: string[]): Promise<void> {
  const answer = await choose(choices);
  if (!answer) return;
  accountState.isCollapsed = answer === ONE_LINE;
  await loadAccount();
}

async function addPayment(): Promise<void> {
  await addReceipt(accountState.job);
  await loadAccount();
}

/**
 * Asks the office for the charges of a type of job. The totals are updated first, because the price depends on the
 * volume that the crew has counted, and the office may have sent another one.
 */
const addJobTypeCharges = () =>
  updateJobTotals(current.removal.tableID).then(reloadCurrentRemoval).then(addJTC).then(loadAccount);

const findInvoiceNumber = () =>
  accountState.invoices.find(({ ciinv }) => ciinv === accountState.currentGroup)?.cihinvoice;

/** The buttons above the invoices or cost options. Which ones are shown depends on the settings of the company. */
const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, visible: canEdit, run: addCharges },
  {
    text: 'Details',
    visible: () => isCharging() && isSettingOn('JobAccountDetailsEditable'),
    run: () => editBilling(accountState.job),
  },
  { text: 'Job Type', visible: () => isCharging() && isSettingOn('JTCEnabled'), run: addJobTypeCharges },
  { text: 'Receipt', visible: isCharging, run: addPayment },
  { text: () => accountState.taxDisplay, run: chooseTax },
  {
    text: 'Show',
    visible: () => isCharging() && !isSettingOn('AccountHideShowBtn'),
    run: () => chooseLineDisplay([ONE_LINE, ALL_LINES]),
  },
  {
    text: 'Payment Portal',
    visible: () => !!getSetting('PaymentPortal').value,
    run: () => launchPaymentPortal(accountState.job, findInvoiceNumber()),
  },
  { text: 'Auto Calc', visible: () => isCharging() && !!getSetting('ChargeCalc').value, run: addChargesFromAnswers },
  { text: 'Refresh', icon: 'refresh', run: () => refreshCharges() },
];

/** Returns the buttons that appear below a row after a tap. */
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

/** Opens or closes the buttons of a row, and makes its invoice the current one. Totals don't react to a tap. */
function tap(row: AccountRow): void {
  if (!['line', 'oneLine', 'noCharges'].includes(row.kind)) return;
  setCurrentInvoice(row.group);
  accountRows.toggleSelected(row);
}

/** The account page of a job: its invoices with their charges, or the cost options of an offer. */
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
    await visit.loadAndFollowSync(loadAccount);
  },

  /**
   * Offers to fetch missing prices from the office when the user leaves the page, but not while a customer is looking.
   */
  beforeHide(): void {
    const lacksPrices = !accountState.isClient && accountState.charges.some(isPricePending);
    if (lacksPrices && network.state.value.connected) void attempt('Refresh', () => refreshCharges({ isDue: true }));
  },

  hide: clearAccount,
  reset: resetDisplayOptions,
};
