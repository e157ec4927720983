import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/layers/actionSheet';
import { attempt } from '#core/view/layers/attempt';
import type { PageEvent } from '#core/view/pages/page';
import { network } from '#device/network';
import { isPendingCharge } from '#records/account/prices';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { storeTotals } from '#records/jobs/goodsTotals';
import { getSetting, isYes, parameter } from '#session/codes';
import { current } from '#session/current';
import { account, clear, forgetChoices, load, rows, setCurrentInvoice } from './accountList';
import type { AccountRow } from './accountRows';
import { addCharges } from './lines/addLines';
import { autoCalc } from './lines/autoCalc';
import { editCharge, editCost } from './lines/lineEditor';
import { addJTC } from './office/jobTypeCreator';
import { refreshJob } from './office/refreshJob';
import { editBilling } from './payments/billing';
import { launchPaymentPortal } from './payments/portal';
import { addReceipt } from './payments/receipt';

const isCharging = (): boolean => !account.isCosting;
const canEdit = (): boolean => account.isCosting || isYes('JobChargesEditable');

async function chooseTax(): Promise<void> {
  const answer = await choose(['Show Ex Tax', 'Show Inc Tax']);
  if (answer) account.taxDisplay = answer === 'Show Ex Tax' ? 'Ex Tax' : 'Inc Tax';
}

const [ONE_LINE, ALL_LINES] = ['Show One Invoice Line', 'Show All Invoice Lines'];

async function chooseLines(choices: string[]): Promise<void> {
  const answer = await choose(choices);
  if (!answer) return;
  account.showOne = answer === ONE_LINE;
  await load();
}

async function addPayment(): Promise<void> {
  await addReceipt(account.job);
  await load();
}

/** A price is asked for what was counted, also when the office has sent its own volume since. */
const priceJobType = () => storeTotals(current.removal.tableID).then(reloadCurrentRemoval).then(addJTC).then(load);

const invoiceNumber = () => account.invoices.find(({ ciinv }) => ciinv === account.currentGroup)?.cihinvoice;

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, shown: canEdit, run: addCharges },
  {
    text: 'Details',
    shown: () => isCharging() && isYes('JobAccountDetailsEditable'),
    run: () => editBilling(account.job),
  },
  { text: 'Job Type', shown: () => isCharging() && isYes('JTCEnabled'), run: priceJobType },
  { text: 'Receipt', shown: isCharging, run: addPayment },
  { text: () => account.taxDisplay, run: chooseTax },
  {
    text: 'Show',
    shown: () => isCharging() && !isYes('AccountHideShowBtn'),
    run: () => chooseLines([ONE_LINE, ALL_LINES]),
  },
  {
    text: 'Payment Portal',
    shown: () => !!getSetting('PaymentPortal').value,
    run: () => launchPaymentPortal(account.job, invoiceNumber()),
  },
  { text: 'Auto Calc', shown: () => isCharging() && !!getSetting('ChargeCalc').value, run: autoCalc },
  { text: 'Refresh', icon: 'refresh', run: () => refreshJob() },
];

/** The buttons beneath a tapped row. */
function commandsOf({ kind, tableID }: AccountRow): Command[] {
  if (kind === 'oneLine') return [{ text: 'Show All', run: () => chooseLines([ALL_LINES]) }];
  if (!tableID || !canEdit()) return [];
  return [
    { text: 'Edit', icon: 'compose', run: () => (account.isCosting ? editCost : editCharge)(tableID).then(load) },
  ];
}

function tap(row: AccountRow): void {
  if (!['line', 'oneLine', 'noCharges'].includes(row.kind)) return;
  setCurrentInvoice(row.group);
  rows.toggle(row);
}

export const accountForm = {
  commands,
  commandsOf,
  tap,
  showsDate: (): boolean => parameter('ShowInvDetailsDate') === 'Y',

  async show({ params, visit }: PageEvent) {
    clear();
    account.job = current.removal.rnumber;
    account.isCosting = !!params.costing;
    account.isClient = params.isClient === 'true';
    account.day = (isYes('DiaryInvoiceDate') && current.diary.dddateiso) || '';
    account.taxDisplay = getSetting('AccountTax').value || account.taxDisplay;
    await visit.followSync(load);
  },

  beforeHide(): void {
    const lacksPrices = !account.isClient && account.charges.some(isPendingCharge);
    if (lacksPrices && network.state.value.connected) void attempt('Refresh', () => refreshJob({ isDue: true }));
  },

  hide: clear,
  reset: forgetChoices,
};
