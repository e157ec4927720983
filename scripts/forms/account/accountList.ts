import { batch } from '@preact/signals-core';
import { DataSource } from '#core/view/lists/dataSource';
import { presentNumber } from '#database/reading/jobNumbers';
import type { Costsh, Custinvd, Custinvh } from '#database/rows';
import { costs } from '#records/account/costs';
import { costsh } from '#records/account/costsh';
import { custinvd } from '#records/account/custinvd';
import { openInvoices } from '#records/account/payments';
import { whereKnown } from '#records/base/filter';
import { getSetting } from '#session/codes';
import { drawable } from '#session/current';
import { newest } from '#values/newest';
import { varcheck } from '#values/varcheck';
import { type AccountRow, optionRows, pageRows } from './accountRows';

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
  day: '',
  /** The invoice or option that new lines go to. */
  currentGroup: '',
};

/** These last from visit to visit. */
const choices = { taxDisplay: 'Ex Tax', showOne: true };

export const account = drawable({ ...ofVisit, ...choices });

const groupKeys = (): string[] =>
  account.isCosting ? account.options.map(({ chid }) => chid) : account.invoices.map(({ ciinv }) => ciinv);

export const rows = new DataSource<AccountRow>({
  group: { by: ({ group }) => groupKeys().indexOf(group), as: 'number' },
  key: ({ tableID, group, kind, desc }) => tableID ?? `${group} ${kind} ${desc}`,
});

export const getIncTax = (): boolean => !account.taxDisplay.includes('Ex');

async function readCharges(rp: string) {
  const [invoices, lines] = await Promise.all([openInvoices(rp), custinvd.get({ rp })]);
  const linesOf = (header: Custinvh) => lines.filter(({ ciinv }) => ciinv === header.ciinv);
  return {
    loaded: { invoices, charges: invoices.flatMap(linesOf) },
    listed: invoices.flatMap((header) => pageRows(header, linesOf(header), account.showOne, account.day)),
  };
}

async function readCosts(rp: string) {
  const { value } = getSetting('CostStatusDisp');
  const status = varcheck.match(value, 'all') ? '' : value;
  const [headers, lines] = await Promise.all([
    costsh.get({ rp, ...whereKnown({ status }) }),
    costs.get({ rp, type: 'I' }),
  ]);
  const options = headers.filter(({ chstatus }) => !varcheck.match(chstatus, 'Q'));
  options.sort((a, b) => a.choption.localeCompare(b.choption));
  const linesOf = (option: Costsh) => lines.filter(({ chid }) => chid === option.chid);
  return { loaded: { options }, listed: options.flatMap((option) => optionRows(option, linesOf(option))) };
}

const startLoad = newest();

export async function load(): Promise<void> {
  const isNewest = startLoad();
  if (!account.job) return;
  // A sync may have given a new job its number, and the payment portal knows no other.
  account.job = presentNumber(account.job);
  const { loaded, listed } = await (account.isCosting ? readCosts : readCharges)(account.job);
  if (!isNewest()) return;
  batch(() => {
    Object.assign(account, loaded);
    if (!groupKeys().includes(account.currentGroup)) account.currentGroup = '';
    rows.set(listed);
  });
}

/** Nothing of one visit is left for the next: that may be another job's. */
export function clear(): void {
  startLoad();
  batch(() => {
    Object.assign(account, ofVisit);
    rows.clear();
  });
}

export function forgetChoices(): void {
  Object.assign(account, choices);
}

export function setCurrentInvoice(group: string): void {
  if (group !== account.currentGroup) rows.select();
  account.currentGroup = group;
}

/** Where there is only one, nobody has to choose it. Answers how many there are. */
export function chooseOnlyGroup(): number {
  const keys = groupKeys();
  if (keys.length === 1) account.currentGroup = keys[0] as string;
  return keys.length;
}
