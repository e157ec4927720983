import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/dialogs/message';
import type { ChangeSet } from '#database/database';
import type { Code } from '#database/rows';
import { costs } from '#records/account/costs';
import { type ChargeCode, custinvd } from '#records/account/custinvd';
import { temporaryInvoiceId } from '#records/account/custinvh';
import { toInteger } from '#records/items/adding/itemFigures';
import { current } from '#session/current';
import { account, loadAccount, selectSingleGroup } from '../accountList';

/** An option's total lines are numbered from here on. */
const TOTALS = 900;

/** An empty invoice under this key, which the job's first charges bring with them. */
function newInvoice(ciinv: string, rpidnumber: string): ChangeSet {
  const cihname = current.removal.rname || 'Invoice';
  return { Custinvh: [{ ciinv, rpidnumber, cihname, cihonedesc: cihname, cihexchangerate: '1', cihupdated: 'N' }] };
}

/** Adds to the current invoice; without one, to a new one. */
export async function addCharge(chargeList: readonly ChargeCode[]): Promise<void> {
  // While the products were picked, a new job may have got its number, and its invoice another key.
  await loadAccount();
  const rpidnumber = account.job;
  if (!rpidnumber || chargeList.every(({ cdisplaycode }) => cdisplaycode === 'P')) return;
  selectSingleGroup();
  const ciinv = account.currentGroup || temporaryInvoiceId(rpidnumber);
  const following = account.currentGroup ? {} : newInvoice(ciinv, rpidnumber);
  const lines = await custinvd.get({ ciinv }, { fields: ['cidseq'] });
  const seq = Math.max(0, ...lines.map(({ cidseq }) => toInteger(cidseq))) + 1;
  await custinvd.addCharges({ rpidnumber, ciinv, chargeList, seq }, { dependentRows: following });
  account.currentGroup = ciinv;
  await loadAccount();
}

async function addCosts(costsList: readonly Code[]): Promise<void> {
  const { job: rpidnumber, currentGroup: chid } = account;
  if (!chid) return void message.alert('Please select a Cost Option first', { title: 'Please Select' });
  const numbers = (await costs.get({ chid })).map(({ costssort }) => toInteger(costssort));
  // Lines added before stand behind the totals in the table, and their numbers are taken too.
  const seq = Math.max(0, ...numbers.filter((number) => number < TOTALS)) + 1;
  await costs.addCosts({ rpidnumber, chid, costsList, seq });
  await loadAccount();
}

/** Lets the user pick products, once it is clear where they go. */
export async function addCharges(): Promise<unknown> {
  const count = selectSingleGroup();
  const { isCosting, currentGroup } = account;
  if (!currentGroup && isCosting) {
    return message.alert('You must select a cost option before adding costs.', {
      title: 'Please Select a Cost Option',
    });
  }
  if (!currentGroup && count) {
    return message.alert('You must select an invoice before adding charges.', { title: 'Please Select an Invoice' });
  }
  const picked = await globalLookup.pickMany<Code>({ kind: isCosting ? 'Credprod' : 'Remprod', line: 'cdesc' });
  return picked && (isCosting ? addCosts : addCharge)(picked.rows);
}
