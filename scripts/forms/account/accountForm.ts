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
import { account, accountRows, clearAccount, loadAccount, resetDisplayOptions, setCurrentInvoice } from './accountList';
import type { AccountRow } from './accountRows';
import { addCharges } from './lines/addLines';
import { addChargesFromAnswers } from './lines/autoCalc';
import { editCharge, editCost } from './lines/lineEditor';
import { addJTC } from './office/jobTypeCreator';
import { refreshCharges } from './office/refreshCharges';
import { editBilling } from './payments/billing';
import { launchPaymentPortal } from './payments/portal';
import { addReceipt } from './payments/receipt';

const isCharging = (): boolean => !account.isCosting;
const canEdit = (): boolean => account.isCosting || isSettingOn('JobChargesEditable');

async function chooseTax(): Promise<void> {
  const answer = await choose(['Show Ex Tax', 'Show Inc Tax']);
  if (answer) account.taxDisplay = answer === 'Show Ex Tax' ? 'Ex Tax' : 'Inc Tax';
}

const [ONE_LINE, ALL_LINES] = ['Show One Invoice Line', 'Show All Invoice Lines'];

async function chooseLines(choices: string[]): Promise<void> {
  const answer = await choose(choices);
  if (!answer) return;
  account.isCollapsed = answer === ONE_LINE;
  await loadAccount();
}

async function addPayment(): Promise<void> {
  await addReceipt(account.job);
  await loadAccount();
}

/** A price is asked for what was counted, also when the office has sent its own volume since. */
const priceJobType = () =>
  updateJobTotals(current.removal.tableID).then(reloadCurrentRemoval).then(addJTC).then(loadAccount);

const invoiceNumber = () => account.invoices.find(({ ciinv }) => ciinv === account.currentGroup)?.cihinvoice;

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, visible: canEdit, run: addCharges },
  {
    text: 'Details',
    visible: () => isCharging() && isSettingOn('JobAccountDetailsEditable'),
    run: () => editBilling(account.job),
  },
  { text: 'Job Type', visible: () => isCharging() && isSettingOn('JTCEnabled'), run: priceJobType },
  { text: 'Receipt', visible: isCharging, run: addPayment },
  { text: () => account.taxDisplay, run: chooseTax },
  {
    text: 'Show',
    visible: () => isCharging() && !isSettingOn('AccountHideShowBtn'),
    run: () => chooseLines([ONE_LINE, ALL_LINES]),
  },
  {
    text: 'Payment Portal',
    visible: () => !!getSetting('PaymentPortal').value,
    run: () => launchPaymentPortal(account.job, invoiceNumber()),
  },
  { text: 'Auto Calc', visible: () => isCharging() && !!getSetting('ChargeCalc').value, run: addChargesFromAnswers },
  { text: 'Refresh', icon: 'refresh', run: () => refreshCharges() },
];

/** The buttons beneath a tapped row. */
function rowCommands({ kind, tableID }: AccountRow): Command[] {
  if (kind === 'oneLine') return [{ text: 'Show All', run: () => chooseLines([ALL_LINES]) }];
  if (!tableID || !canEdit()) return [];
  return [
    {
      text: 'Edit',
      icon: 'compose',
      run: () => (account.isCosting ? editCost : editCharge)(tableID).then(loadAccount),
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
    account.job = current.removal.rnumber;
    account.isCosting = !!params.costing;
    account.isClient = params.isClient === 'true';
    account.onlyDay = (isSettingOn('DiaryInvoiceDate') && current.diary.dddateiso) || '';
    account.taxDisplay = getSetting('AccountTax').value || account.taxDisplay;
    await visit.loadAndFollowSync(loadAccount);
  },

  beforeHide(): void {
    const lacksPrices = !account.isClient && account.charges.some(isPricePending);
    if (lacksPrices && network.state.value.connected) void attempt('Refresh', () => refreshCharges({ isDue: true }));
  },

  hide: clearAccount,
  reset: resetDisplayOptions,
};
