import { batch } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Costsh, Custinvd, Custinvh } from '#database/rows';
import { costs } from '#records/account/costs';
import { costsh } from '#records/account/costsh';
import { custinvd } from '#records/account/custinvd';
import { readOpenInvoices } from '#records/account/payments';
import { omitBlank } from '#records/base/filter';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { trackLatestCall } from '#values/trackLatest';
import { varcheck } from '#values/varcheck';
import { type AccountRow, accountPageRows, costOptionRows } from './accountRows';

/** These values are reset whenever the account page is opened or closed. */
const pageDefaults = {
  invoices: [] as readonly Custinvh[],
  /** The cost options of an offer. */
  options: [] as readonly Costsh[],
  /** All lines of the invoices, even if the page shows only some of them. */
  charges: [] as readonly Custinvd[],
  /** The number of the job. It is empty while the page is closed. */
  job: '',
  /** Whether the page shows cost options in place of invoices. */
  isCosting: false,
  /** Whether the page is shown to the customer. */
  isClient: false,
  /** If this is a day, only its charges are shown. */
  onlyDay: '',
  /** The key of the invoice or cost option to which new lines are added. */
  currentGroup: '',
};

/** These values are kept when the page is opened again. */
const displayDefaults = { taxDisplay: 'Ex Tax', isCollapsed: true };

/** The state of the account page. */
export const accountState = createState({ ...pageDefaults, ...displayDefaults });

/** Returns the keys of all cost options, or of all invoices. */
const groupKeys = (): string[] =>
  accountState.isCosting
    ? accountState.options.map(({ chid }) => chid)
    : accountState.invoices.map(({ ciinv }) => ciinv);

export const accountRows = new DataSource<AccountRow>({
  group: { by: ({ group }) => groupKeys().indexOf(group), as: 'number' },
  key: ({ tableID, group, kind, desc }) => tableID ?? `${group} ${kind} ${desc}`,
});

/** Whether amounts are shown with their tax. */
export const getIncTax = (): boolean => !accountState.taxDisplay.includes('Ex');

/**
 * Reads the open invoices of a job. `loaded` are the changes of the page's state, and `listed` the rows of its list.
 */
async function readCharges(jobNumber: string) {
  const [invoices, lines] = await Promise.all([readOpenInvoices(jobNumber), custinvd.get({ rp: jobNumber })]);
  const linesOf = (invoice: Custinvh) => lines.filter(({ ciinv }) => ciinv === invoice.ciinv);
  return {
    loaded: { invoices, charges: invoices.flatMap(linesOf) },
    listed: invoices.flatMap((invoice) =>
      accountPageRows(invoice, linesOf(invoice), accountState.isCollapsed, accountState.onlyDay),
    ),
  };
}

/**
 * Reads the cost options of a job. The setting says which status an option must have, or "all". Options with the status
 * "Q" are never shown.
 */
async function readCosts(jobNumber: string) {
  const { value: statusSetting } = getSetting('CostStatusDisp');
  const status = varcheck.match(statusSetting, 'all') ? '' : statusSetting;
  const [allOptions, lines] = await Promise.all([
    costsh.get({ rp: jobNumber, ...omitBlank({ status }) }),
    // The type "I" leaves out the totals that the office has written below the lines.
    costs.get({ rp: jobNumber, type: 'I' }),
  ]);
  const options = allOptions.filter(({ chstatus }) => !varcheck.match(chstatus, 'Q'));
  options.sort((a, b) => a.choption.localeCompare(b.choption));
  const linesOf = (option: Costsh) => lines.filter(({ chid }) => chid === option.chid);
  return { loaded: { options }, listed: options.flatMap((option) => costOptionRows(option, linesOf(option))) };
}

const startLoad = trackLatestCall();

/** Loads the rows of the account page, unless the page was closed or loaded again in the meantime. */
export async function loadAccount(): Promise<void> {
  const isNewest = startLoad();
  if (!accountState.job) return;
  // A new job gets its final number with a sync, and the payment portal only knows that one.
  accountState.job = latestJobNumber(accountState.job);
  const { loaded, listed } = await (accountState.isCosting ? readCosts : readCharges)(accountState.job);
  if (!isNewest()) return;
  batch(() => {
    Object.assign(accountState, loaded);
    if (!groupKeys().includes(accountState.currentGroup)) accountState.currentGroup = '';
    accountRows.set(listed);
  });
}

/** Removes everything that belongs to the shown job, because the page may be opened for another one next time. */
export function clearAccount(): void {
  startLoad();
  batch(() => {
    Object.assign(accountState, pageDefaults);
    accountRows.clear();
  });
}

export function resetDisplayOptions(): void {
  Object.assign(accountState, displayDefaults);
}

/** Makes an invoice or a cost option the one to which new lines are added. */
export function setCurrentInvoice(group: string): void {
  if (group !== accountState.currentGroup) accountRows.select();
  accountState.currentGroup = group;
}

/** If there is only one invoice or cost option, makes it the current one. Returns how many there are. */
export function selectSingleGroup(): number {
  const keys = groupKeys();
  if (keys.length === 1) accountState.currentGroup = keys[0] as string;
  return keys.length;
}
