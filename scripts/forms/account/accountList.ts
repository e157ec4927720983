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
import { trackLatest } from '#values/trackLatest';
import { varcheck } from '#values/varcheck';
import { type AccountRow, accountPageRows, costOptionRows } from './accountRows';

const ofVisit = {
  invoices: [] as readonly Custinvh[],
  options: [] as readonly Costsh[],
  /** The lines of the invoices, listed or not. */
  charges: [] as readonly Custinvd[],
  /** Empty while the screen is not shown. */
  job: '',
  isCosting: false,
  isClient: false,
  /** The only day whose charges are shown, if there is one. */
  onlyDay: '',
  /** The invoice or option that new lines go to. */
  currentGroup: '',
};

/** These last from visit to visit. */
const choices = { taxDisplay: 'Ex Tax', isCollapsed: true };

export const account = createState({ ...ofVisit, ...choices });

const groupKeys = (): string[] =>
  account.isCosting ? account.options.map(({ chid }) => chid) : account.invoices.map(({ ciinv }) => ciinv);

export const accountRows = new DataSource<AccountRow>({
  group: { by: ({ group }) => groupKeys().indexOf(group), as: 'number' },
  key: ({ tableID, group, kind, desc }) => tableID ?? `${group} ${kind} ${desc}`,
});

export const getIncTax = (): boolean => !account.taxDisplay.includes('Ex');

async function readCharges(rp: string) {
  const [invoices, lines] = await Promise.all([readOpenInvoices(rp), custinvd.get({ rp })]);
  const linesOf = (header: Custinvh) => lines.filter(({ ciinv }) => ciinv === header.ciinv);
  return {
    loaded: { invoices, charges: invoices.flatMap(linesOf) },
    listed: invoices.flatMap((header) =>
      accountPageRows(header, linesOf(header), account.isCollapsed, account.onlyDay),
    ),
  };
}

async function readCosts(rp: string) {
  const { value } = getSetting('CostStatusDisp');
  const status = varcheck.match(value, 'all') ? '' : value;
  const [headers, lines] = await Promise.all([
    costsh.get({ rp, ...omitBlank({ status }) }),
    costs.get({ rp, type: 'I' }),
  ]);
  const options = headers.filter(({ chstatus }) => !varcheck.match(chstatus, 'Q'));
  options.sort((a, b) => a.choption.localeCompare(b.choption));
  const linesOf = (option: Costsh) => lines.filter(({ chid }) => chid === option.chid);
  return { loaded: { options }, listed: options.flatMap((option) => costOptionRows(option, linesOf(option))) };
}

const startLoad = trackLatest();

export async function loadAccount(): Promise<void> {
  const isNewest = startLoad();
  if (!account.job) return;
  // A sync may have given a new job its number, and the payment portal knows no other.
  account.job = latestJobNumber(account.job);
  const { loaded, listed } = await (account.isCosting ? readCosts : readCharges)(account.job);
  if (!isNewest()) return;
  batch(() => {
    Object.assign(account, loaded);
    if (!groupKeys().includes(account.currentGroup)) account.currentGroup = '';
    accountRows.set(listed);
  });
}

/** Nothing of one visit is left for the next: that may be another job's. */
export function clearAccount(): void {
  startLoad();
  batch(() => {
    Object.assign(account, ofVisit);
    accountRows.clear();
  });
}

export function resetDisplayOptions(): void {
  Object.assign(account, choices);
}

export function setCurrentInvoice(group: string): void {
  if (group !== account.currentGroup) accountRows.select();
  account.currentGroup = group;
}

/** Where there is only one, nobody has to choose it. Answers how many there are. */
export function selectSingleGroup(): number {
  const keys = groupKeys();
  if (keys.length === 1) account.currentGroup = keys[0] as string;
  return keys.length;
}
