import type { Removal } from '#database/rows';
import { custinvh } from '../account/custinvh';
import { removal } from './removal';

/**
 * What was named after the job's customer keeps his name when it is corrected: the destination, and the invoices that
 * are still open. `before` is the job as it was.
 */
export async function followName({ tableID, rnumber, rname: before }: Partial<Removal>): Promise<void> {
  const [{ rname = '', rtname } = {} as Partial<Removal>] = await removal.getByTid(tableID);
  if (!before || !rname || rname === before) return;
  if (rtname === before) await removal.save({ tableID, rtname: rname });
  const invoices = await custinvh.get({ rp: rnumber, updated: 'N' });
  const named = invoices.filter(({ cihname }) => cihname === before);
  await custinvh.save(
    named.map(({ tableID, cihonedesc }) => ({
      tableID,
      cihname: rname,
      cihonedesc: cihonedesc === before ? rname : cihonedesc,
    })),
  );
}
