import type { Diary, Remcost } from '#database/rows';
import { custinvd } from '#records/account/custinvd';
import { custinvh } from '#records/account/custinvh';
import { diary } from '#records/diary/diary';
import { readCrewLines } from '#records/items/crewLines';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { isNeeded } from '#records/items/materials/materialLines';
import { remcost } from '#records/items/remcost';
import { custcon } from '#records/jobs/custcon';
import { getSetting } from '#session/codes';
import { getText } from '#session/language/translation';
import { sum } from '#values/money';
import { plainDates } from '#values/time/dates';
import { isValidKey } from '#values/varcheck';

/** Whose summary: a whole job's, or with `entry` that of one visit. */
export interface SummaryScope {
  rp: string;
  entry?: Pick<Diary, 'ddid'>;
  isFineArt: boolean;
}

export type ResourceLine = Remcost & { driver?: string };

export const readAddresses = ({ rp }: SummaryScope) =>
  custcon.get([
    { name: 'rpidnumber', op: 'key', val: rp },
    { name: 'ccisdsp', op: 'neq', val: 'Y' },
    { name: 'cctype', op: 'nin', val: ['Transferee', 'Uplift', 'Delivery', getText('Uplift')] },
  ]);

export function readJobDiary({ rp }: SummaryScope): Promise<Diary[]> {
  const range = getSetting('DiarySummaryDates').check('Yes')
    ? diary.wrapper(plainDates.daysFromNow(-1), plainDates.daysFromNow(1))
    : {};
  return diary.get({ ...range, rp, diary: 'O' });
}

/** A line without a date of its own happens on the day of its task. */
export function fillInDates(rows: readonly Remcost[], tasks: readonly Diary[]): Remcost[] {
  const byId = new Map(tasks.map((task) => [task.ddid, task]));
  return rows.map((row) => {
    const task = !row.rcdate && row.ddid && byId.get(row.ddid);
    return task ? { ...row, rcdate: task.dddate, rcdateiso: task.dddateiso } : row;
  });
}

export const readLabour = ({ rp, entry }: SummaryScope) => readCrewLines({ rp, type: 'Labour', ddid: entry?.ddid });

export async function readVehicles({ rp, entry }: SummaryScope): Promise<ResourceLine[]> {
  const vehicles = await readCrewLines({ rp, type: 'Vehicle', ddid: entry?.ddid });
  if (!entry) return vehicles;
  const withDriver = async (vehicle: Remcost) => {
    const crew = vehicle.rcid ? await remcost.getByApplyid(vehicle.rcid) : [];
    return { ...vehicle, driver: crew.map(({ rcno }) => rcno).join(', ') };
  };
  return Promise.all(vehicles.map(withDriver));
}

export async function readMaterials({ rp, entry }: SummaryScope): Promise<Remcost[]> {
  const booked = remcost.get({ rp, type: 'Packing,Crate,Office', reminvent: 'N' });
  const inventoried = entry ? remcost.get({ rp, type: 'Crate,Office', reminvent: 'Y' }) : [];
  return (await Promise.all([booked, inventoried])).flat().filter(isNeeded);
}

/** One line for each material and day. Lines without an item code are the same material only under the same name. */
export function mergeMaterials(rows: readonly Remcost[], isByTask: boolean): Remcost[] {
  const merged = new Map<string, Remcost>();
  for (const row of rows) {
    const key = JSON.stringify([isValidKey(row.inid) ? row.inid : [row.rcdesc], row.rcdateiso, isByTask && row.ddid]);
    const first = merged.get(key);
    const sums = first && {
      rcest: sum([first.rcest, row.rcest]).toString(),
      rcact: sum([first.rcact, row.rcact]).toString(),
      rcextra: sum([first.rcextra, row.rcextra]).toString(),
    };
    merged.set(key, { ...(first ?? row), ...sums });
  }
  return [...merged.values()];
}

/**
 * Those that the office has put on another invoice may be here twice, once without any. The crew of a visit sees only the
 * invoices that are still open.
 */
export async function readCharges({ rp, entry }: SummaryScope) {
  const [charges, headers] = await Promise.all([custinvd.getByRp(rp), custinvh.getByRp(rp)]);
  const listed = headers.filter(({ cihupdated }) => !entry || cihupdated === 'N');
  const invoices = new Set(listed.map(({ ciinv }) => ciinv));
  return charges.filter(({ ciinv }) => invoices.has(ciinv));
}

const shown = ['tableID', 'rcdesc', 'rcroom', 'rcto'] as const;
const estimated = [...shown, 'rcest', 'rccubetot', 'rclbstotal', 'rckgstotal'] as const;
const objectDetails = ['rcpackshortcut', 'rcitemmake', 'rcitemfinish', 'rcdepth', 'rcwidth', 'rcheight'] as const;
const actual = [...shown, ...objectDetails, 'rctype', 'inid', 'rcno', 'rcbarcode', 'rckgs', 'rclot'] as const;

export type EstimatedLine = Pick<Remcost, (typeof estimated)[number]>;
export type ActualLine = Pick<Remcost, (typeof actual)[number]>;

/** Works of art are booked to the visits that move them. */
const inventory = ({ rp, entry, isFineArt }: SummaryScope) => ({
  rp,
  type: ITEM_TYPES,
  reminvent: 'Y',
  autocreate: 'N',
  diary: isFineArt && isValidKey(entry?.ddid) ? entry?.ddid : undefined,
});

export const readEstimated = (scope: SummaryScope): Promise<EstimatedLine[]> =>
  remcost.get({ ...inventory(scope), estAct: 'E', noSort: true }, { fields: estimated });

export const readActual = (scope: SummaryScope): Promise<ActualLine[]> =>
  remcost.get({ ...inventory(scope), estAct: 'A' }, { fields: actual });
