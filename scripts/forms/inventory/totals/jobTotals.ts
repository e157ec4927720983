import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { parameter } from '#session/codes';
import { current } from '#session/current';
import { jobSum, type Sum } from './sums';

function totalsOf({ qty, vol, lbs, kgs }: Sum): Record<string, string> {
  const hasWeights = parameter('CalcWeightFromInventory') === 'Y';
  return {
    rixpackages: qty.toFixed(0),
    rmeters: String(vol),
    ...(hasWeights && { rlbs: String(lbs), rkgs: String(kgs) }),
  };
}

/** Writes the totals into the job with this row id, and nothing else of it. A job without goods keeps what it has. */
export async function storeTotals(tableID: number, lines: Parameters<typeof jobSum>[0]): Promise<void> {
  const [job] = await removal.getByTid(tableID, { fields: ['rixpackages', 'rmeters', 'rlbs', 'rkgs'] });
  const sum = job && jobSum(lines);
  if (!sum) return;
  const totals = totalsOf(sum);
  const isSame = Object.entries(totals).every(([column, value]) => job[column as keyof typeof job] === value);
  if (!isSame) await removal.save({ tableID, ...totals }, { bypass: true });
}

/** Brings the stored totals of the current job up to its inventory. */
export async function updateRemovalVol(): Promise<void> {
  const { tableID, rnumber } = current.removal;
  if (!rnumber) return;
  const lines = await remcost.get(
    { rp: rnumber, type: 'Furniture,Packing', reminvent: 'Y', noSort: true },
    {
      fields: [
        'tableID',
        'rctype',
        'rcactuals',
        'rcdesc',
        'rcroom',
        'rcto',
        'rcest',
        'rccubetot',
        'rckgstotal',
        'rclbstotal',
      ],
    },
  );
  await storeTotals(tableID, lines);
}
