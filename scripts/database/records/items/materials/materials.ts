import { database } from '#database/database';
import { current } from '#session/current';
import { turns } from '#values/turns';
import { removalTable } from '../../jobs/removalTable';
import { UNPRICED } from '../adding/itemFigures';
import { bothDates, itemDate } from '../itemDates';
import { remcostTable } from '../remcostTable';
import { processDayResults } from './dayActions';
import { materialColumns, materialRows } from './materialLines';
import { packTotals } from './packTotals';

/** Two rebuilds side by side would both find a material missing. */
const inTurn = turns();

const packingColumns = [
  'tableID',
  'rctype',
  'inid',
  'rcpacktype',
  'rcpackqty',
  'rcpacktypelist',
  'rcest',
  'rcactuals',
  'rcprice',
] as const;

/** The inventory lines whose packing counts: the actual ones ("act"), "both", or else the estimated ones. */
function inventoryLines(job: string, mode: string) {
  const estAct = mode === 'act' ? 'A' : 'E';
  return remcostTable.get(
    {
      rp: job,
      type: 'Furniture,Packing',
      reminvent: 'Y',
      autocreate: 'N',
      ...(mode !== 'both' && { estAct }),
    },
    { fields: packingColumns },
  );
}

const dateColumns = ['rdtpacking', 'rdtuplift', 'rdtupliftfrom', 'rdtupliftto'] as const;

async function packDate(number: string): Promise<string> {
  const isCurrent = number === current.removal.rnumber;
  const [job] = isCurrent ? [current.removal] : await removalTable.getByRp(number, { fields: dateColumns });
  const planned = dateColumns.map((column) => job?.[column]).find(Boolean);
  return itemDate(bothDates({ rcdate: planned }).rcdateiso);
}

async function rebuild(job: string, mode: string): Promise<void> {
  const inventory = await inventoryLines(job, mode);
  if (mode !== 'both' && !inventory.length) return;
  const materials = await remcostTable.get({ rp: job, autocreate: 'Y' }, { fields: materialColumns });
  const byCode = new Map(materials.map((line) => [line.inid, line]));
  const totals = packTotals(inventory);
  const tellsOffice = inventory.some(({ rcprice }) => rcprice === UNPRICED);
  const rows = materialRows(totals, byCode, { job, date: await packDate(job), tellsOffice });
  const needed = new Set(totals.map(({ code }) => byCode.get(code)));
  const tidList = materials.filter((line) => !needed.has(line)).map(({ tableID }) => tableID);
  const also = [database.delq('Remcost', { tidList }) ?? []].flat();
  await database.save('Remcost', rows, { bypass: !tellsOffice, also });
}

/** Brings the packing materials of a job in line with its inventory: all of them, or none when it fails. */
const processMaterialRecalc = async (job: string, mode: string): Promise<void> =>
  job ? inTurn(() => rebuild(job, mode)) : undefined;

/**
 * When a screen shows materials ("show"), rebuilds them from the inventory: those of the current job, or of every job
 * that the user has today. The mode says which inventory lines count: "est", "act", "both" or "none".
 */
export async function checkRecalc(event: string, mode: string, isJob: string): Promise<true> {
  if (event !== 'show' || mode === 'none') return true;
  const days = isJob === 'false' ? (await processDayResults([], true, isJob)).keys() : [];
  const jobs = isJob === 'true' ? [current.removal.rnumber] : [...days];
  await Promise.all(jobs.map((job) => processMaterialRecalc(job, mode)));
  return true;
}
