import { type Db, database } from '#database/database';
import type { Custinvh, Diary, Sync } from '#database/rows';
import { storage } from '#device/storage';
import { current } from '#session/current';
import { amount, cents, sum } from '#values/money';
import { diary } from '../diary/diary';
import { removal } from '../jobs/removal';
import { custinvd } from './custinvd';
import { custinvh } from './custinvh';
import { paidOf, withPaid } from './paid';
import { fromDebrief } from './paymentReceipt';

/** The payments that were taken for a job, in the order of the diary. */
export const paymentsOf = async (rpidnumber: string) => (rpidnumber ? diary.get({ rpidnumber, type: 'Payment' }) : []);

/*
 * What was paid stands on the office's invoices, which hold a payment only some time after it was sent: the answer may
 * bring no invoice, or there is none yet. So each payment is noted when it goes out, and a colleague's when it comes in,
 * with what the invoices say then. For as long as they say the same, it counts beside them.
 */
interface Noted {
  /** What was paid by all invoices of the job. */
  paid: string;
  /** How much of this payment was in it: of a corrected one, the earlier amount. */
  held: string;
}

/** Whose payment it is: he may have gone when it is sent. */
interface Taker {
  username: string;
  db?: Db;
}

const keyOf = (id: number, { username }: Taker = current.sync): string => `payment/${username}/${id}`;

const paidBy = (invoices: readonly Custinvh[]): string => cents(sum(invoices.map(paidOf)));

const amountOf = (debrief: string): string => fromDebrief(debrief).receiptAmount;

/** How much of a payment the invoices hold that say this. */
function heldOf({ tableID, dddebrief }: Diary, paid: string, log: readonly Sync[], taker?: Taker): string {
  const noted: Noted | null = JSON.parse(storage.get(keyOf(tableID, taker)) ?? 'null');
  if (noted?.paid === paid) return noted.held;
  const waiting = log.filter(({ sid }) => Number(sid) === tableID);
  // One that went out without an answer may have arrived: when the invoices say something new, it counts no more.
  if (!noted && waiting.some(({ sstatus }) => sstatus === 'A')) return '0';
  const corrected = waiting.find(({ sdata }) => sdata.split(',').includes('dddebrief'));
  const [before = dddebrief] = [JSON.parse(corrected?.sbefore || '{}').dddebrief ?? []].flat();
  return amountOf(before);
}

const readLog = (payments: readonly Diary[], db?: Db): Promise<Sync[]> =>
  database.q({
    table: 'Sync',
    conditions: [
      { name: 'stable', op: 'key', val: 'Diary' },
      { name: 'sid', op: 'in', val: payments.map(({ tableID }) => String(tableID)) },
    ],
    db,
  });

const note = ({ tableID }: Diary, noted: Noted, taker?: Taker): void =>
  storage.set(keyOf(tableID, taker), JSON.stringify(noted));

/** To be called with the entries of the diary that are about to be sent. */
export async function notePayments(entries: readonly Diary[], taker: Taker): Promise<void> {
  const { db } = taker;
  const payments = entries.filter(({ ddtype }) => ddtype === 'Payment');
  const log = payments.length ? await readLog(payments, db) : [];
  for (const payment of payments) {
    const conditions = [{ name: 'rpidnumber', op: 'key', val: payment.rpidnumber }] as const;
    const paid = paidBy(await database.q({ table: 'Custinvh', conditions, db }));
    note(payment, { paid, held: heldOf(payment, paid, log, taker) }, taker);
  }
}

/** What the office has refused to take in is on no invoice, whatever they come to say. */
export function forgetPayments(ids: readonly number[], taker: Taker): void {
  for (const id of ids) storage.remove(keyOf(id, taker));
}

/** What no payment is in. */
const NOTHING = '0.00';

/**
 * What the invoices of a job said when all that was new of it had come: they hold nothing that the office has learnt
 * since. Where one of them came by itself later, or the job is not here yet, only invoices without a payment surely don't.
 */
async function paidAtLastSync(rnumber: string): Promise<string> {
  const [[job], invoices] = await Promise.all([removal.get({ rnumber }), custinvh.get({ rpidnumber: rnumber })]);
  const isOlder = ({ cihsynctoken }: Custinvh) => !!job && cihsynctoken <= job.rsynctoken;
  return job?.rsynctoken && invoices.every(isOlder) ? paidBy(invoices) : NOTHING;
}

/** To be called with the entries of the diary that come in; what it answers is to be called when they are stored. */
export async function expectPayments(
  entries: readonly Partial<Record<string, unknown>>[],
): Promise<(() => Promise<void>) | undefined> {
  const jobs = new Set(entries.flatMap((one) => (one.ddtype === 'Payment' ? String(one.rpidnumber) : [])));
  if (!jobs.size) return undefined;
  const known = await diary.get({ type: 'Payment' });
  const log = await readLog(known);
  const paid = new Map(await Promise.all([...jobs].map(async (job) => [job, await paidAtLastSync(job)] as const)));
  const before = new Map(
    known.map((one) => {
      const held = heldOf(one, paid.get(one.rpidnumber) ?? NOTHING, log);
      return [one.tableID, { amount: amountOf(one.dddebrief), held }];
    }),
  );
  return async () => {
    for (const payment of await diary.get({ type: 'Payment' })) {
      const earlier = before.get(payment.tableID);
      // One without a key was taken here meanwhile.
      if (!payment.ddid || earlier?.amount === amountOf(payment.dddebrief)) continue;
      note(payment, { paid: paid.get(payment.rpidnumber) ?? NOTHING, held: earlier?.held ?? '0' });
    }
  };
}

/** The open invoices of a job in their order, with all that was paid, whether or not the office has booked it. */
export async function openInvoices(rpidnumber: string): Promise<Custinvh[]> {
  const [all, charges, payments] = await Promise.all([
    custinvh.get({ rpidnumber }),
    custinvd.get({ rpidnumber }),
    paymentsOf(rpidnumber),
  ]);
  const log = payments.length ? await readLog(payments) : [];
  const paid = paidBy(all);
  const missing = payments.map((one) => {
    const { receiptClient: payer, receiptAmount } = fromDebrief(one.dddebrief);
    return { payer, paid: amount(receiptAmount).minus(amount(heldOf(one, paid, log))) };
  });
  const open = new Map(all.flatMap((one) => (one.cihupdated === 'N' ? [[one.ciinv, one]] : [])));
  const inOrder = [...open.values()].sort((a, b) => a.ciinv.localeCompare(b.ciinv));
  return withPaid(inOrder, charges, missing);
}
