import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/dialogs/message';
import type { ChangeSet } from '#database/database';
import type { Code } from '#database/rows';
import { costs } from '#records/account/costs';
import { type ChargeableProduct, custinvd } from '#records/account/custinvd';
import { temporaryInvoiceId } from '#records/account/custinvh';
import { toInteger } from '#records/items/adding/itemValues';
import { current } from '#session/current';
import { accountState, loadAccount, selectSingleGroup } from '../accountList';

/** The totals of a cost option are stored as lines with the numbers from 900. */
const FIRST_TOTAL_NUMBER = 900;

/** Returns the change that creates an empty invoice. It is saved together with the first charges of a job. */
function createInvoice(ciinv: string, rpidnumber: string): ChangeSet {
  const cihname = current.removal.rname || 'Invoice';
  return { Custinvh: [{ ciinv, rpidnumber, cihname, cihonedesc: cihname, cihexchangerate: '1', cihupdated: 'N' }] };
}

/** Adds charges to the current invoice. If the job has no invoice yet, a new one is created. */
export async function addCharge(chargeList: readonly ChargeableProduct[]): Promise<void> {
  // Load the account again, because a sync may have given the job and its invoice new numbers since the page was
  // opened.
  await loadAccount();
  const rpidnumber = accountState.job;
  // Products of the type "P" get no line, because they are charged elsewhere.
  if (!rpidnumber || chargeList.every(({ cdisplaycode }) => cdisplaycode === 'P')) return;
  selectSingleGroup();
  const ciinv = accountState.currentGroup || temporaryInvoiceId(rpidnumber);
  const dependentRows = accountState.currentGroup ? {} : createInvoice(ciinv, rpidnumber);
  const lines = await custinvd.get({ ciinv }, { fields: ['cidseq'] });
  const seq = Math.max(0, ...lines.map(({ cidseq }) => toInteger(cidseq))) + 1;
  await custinvd.addCharges({ rpidnumber, ciinv, chargeList, seq }, { dependentRows });
  accountState.currentGroup = ciinv;
  await loadAccount();
}

/** Adds products to the current cost option. */
async function addCosts(costsList: readonly Code[]): Promise<void> {
  const { job: rpidnumber, currentGroup: chid } = accountState;
  if (!chid) return void message.alert('Please select a Cost Option first', { title: 'Please Select' });
  const lineNumbers = (await costs.get({ chid })).map(({ costssort }) => toInteger(costssort));
  // New lines are numbered after the existing ones, but before the totals.
  const seq = Math.max(0, ...lineNumbers.filter((number) => number < FIRST_TOTAL_NUMBER)) + 1;
  await costs.addCosts({ rpidnumber, chid, costsList, seq });
  await loadAccount();
}

/**
 * Lets the user select products and adds them to the current invoice or cost option. If there are several, one must be
 * selected.
 */
export async function addCharges(): Promise<unknown> {
  const groupCount = selectSingleGroup();
  const { isCosting, currentGroup } = accountState;
  if (!currentGroup && isCosting) {
    return message.alert('You must select a cost option before adding costs.', {
      title: 'Please Select a Cost Option',
    });
  }
  if (!currentGroup && groupCount) {
    return message.alert('You must select an invoice before adding charges.', { title: 'Please Select an Invoice' });
  }
  const answer = await globalLookup.pickMany<Code>({ kind: isCosting ? 'Credprod' : 'Remprod', line: 'cdesc' });
  return answer && (isCosting ? addCosts : addCharge)(answer.rows);
}
