import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/layers/message';
import type { ChangeSet } from '#database/database';
import type { Code } from '#database/rows';
import { costs } from '#records/account/costs';
import { type Charge, custinvd } from '#records/account/custinvd';
import { ownInvoice } from '#records/account/custinvh';
import { whole } from '#records/items/adding/itemFigures';
import { current } from '#session/current';
import { account, chooseOnlyGroup, load } from '../accountList';

/** An option's total lines are numbered from here on. */
const TOTALS = 900;

/** An empty invoice under this key, which the job's first charges bring with them. */
function newInvoice(ciinv: string, rpidnumber: string): ChangeSet {
  const cihname = current.removal.rname || 'Invoice';
  return { Custinvh: [{ ciinv, rpidnumber, cihname, cihonedesc: cihname, cihexchangerate: '1', cihupdated: 'N' }] };
}

/** Adds to the current invoice; without one, to a new one. */
export async function addCharge(chargeList: readonly Charge[]): Promise<void> {
  // While the products were picked, a new job may have got its number, and its invoice another key.
  await load();
  const rpidnumber = account.job;
  if (!rpidnumber || chargeList.every(({ cdisplaycode }) => cdisplaycode === 'P')) return;
  chooseOnlyGroup();
  const ciinv = account.currentGroup || ownInvoice(rpidnumber);
  const following = account.currentGroup ? {} : newInvoice(ciinv, rpidnumber);
  const lines = await custinvd.get({ ciinv }, { fields: ['cidseq'] });
  const seq = Math.max(0, ...lines.map(({ cidseq }) => whole(cidseq))) + 1;
  await custinvd.addCharges({ rpidnumber, ciinv, chargeList, seq }, { following });
  account.currentGroup = ciinv;
  await load();
}

async function addCosts(costsList: readonly Code[]): Promise<void> {
  const { job: rpidnumber, currentGroup: chid } = account;
  if (!chid) return void message.alert('Please select a Cost Option first', { title: 'Please Select' });
  const numbers = (await costs.get({ chid })).map(({ costssort }) => whole(costssort));
  // Lines added before stand behind the totals in the table, and their numbers are taken too.
  const seq = Math.max(0, ...numbers.filter((number) => number < TOTALS)) + 1;
  await costs.addCosts({ rpidnumber, chid, costsList, seq });
  await load();
}

/** Lets the user pick products, once it is clear where they go. */
export async function addCharges(): Promise<unknown> {
  const count = chooseOnlyGroup();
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
