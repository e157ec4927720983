import type { Diary, Remcost } from '#database/rows';
import { custinvd } from '#records/account/custinvd';
import { custinvh } from '#records/account/custinvh';
import { diary } from '#records/diary/diary';
import { readCrewLines } from '#records/items/crewLines';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { isMaterialNeeded } from '#records/items/materials/materialLines';
import { remcost } from '#records/items/remcost';
import { custcon } from '#records/jobs/custcon';
import { getSetting } from '#session/codes';
import { getText } from '#session/language/translation';
import { sum } from '#values/money';
import { plainDates } from '#values/time/dates';
import { isValidKey } from '#values/varcheck';

/** What a summary is about: a whole job, or one of its diary entries. */
export interface SummaryScope {
  /** The number of the job. */
  rp: string;
  entry?: Pick<Diary, 'ddid'>;
  isFineArt: boolean;
}

/** A line for a vehicle, a person or a material. A vehicle can have the names of its crew. */
export type ResourceLine = Remcost & { driver?: string };

/**
 * Reads the further addresses of a job. The summary shows the customer and the addresses of the move elsewhere, and
 * leaves out service providers (`ccisdsp`).
 */
export const readAddresses = ({ rp }: SummaryScope) =>
  custcon.get([
    { name: 'rpidnumber', op: 'key', val: rp },
    { name: 'ccisdsp', op: 'neq', val: 'Y' },
    { name: 'cctype', op: 'nin', val: ['Transferee', 'Uplift', 'Delivery', getText('Uplift')] },
  ]);

/** Reads a job's entries in the diary of operations ("O"). Some offices only want those from yesterday to tomorrow. */
export function readJobDiary({ rp }: SummaryScope): Promise<Diary[]> {
  const dateRange = getSetting('DiarySummaryDates').check('Yes')
    ? diary.wrapper(plainDates.daysFromNow(-1), plainDates.daysFromNow(1))
    : {};
  return diary.get({ ...dateRange, rp, diary: 'O' });
}

/** Gives each line without a date the date of its diary entry. */
export function fillInDates(lines: readonly Remcost[], entries: readonly Diary[]): Remcost[] {
  const entriesById = new Map(entries.map((entry) => [entry.ddid, entry]));
  return lines.map((line) => {
    const entry = !line.rcdate && line.ddid && entriesById.get(line.ddid);
    return entry ? { ...line, rcdate: entry.dddate, rcdateiso: entry.dddateiso } : line;
  });
}

export const readLabour = ({ rp, entry }: SummaryScope) => readCrewLines({ rp, type: 'Labour', ddid: entry?.ddid });

/** Reads the vehicles of a job or a diary entry. For a diary entry, each vehicle has the names of its crew. */
export async function readVehicles({ rp, entry }: SummaryScope): Promise<ResourceLine[]> {
  const vehicles = await readCrewLines({ rp, type: 'Vehicle', ddid: entry?.ddid });
  if (!entry) return vehicles;
  const addDriver = async (vehicle: Remcost) => {
    const crew = vehicle.rcid ? await remcost.getByApplyid(vehicle.rcid) : [];
    return { ...vehicle, driver: crew.map(({ rcno }) => rcno).join(', ') };
  };
  return Promise.all(vehicles.map(addDriver));
}

/**
 * Reads the packing materials of a job. The summary of a diary entry also contains those that the crew has entered in
 * the inventory.
 */
export async function readMaterials({ rp, entry }: SummaryScope): Promise<Remcost[]> {
  const bookedMaterials = remcost.get({ rp, type: 'Packing,Crate,Office', reminvent: 'N' });
  const inventoryMaterials = entry ? remcost.get({ rp, type: 'Crate,Office', reminvent: 'Y' }) : [];
  return (await Promise.all([bookedMaterials, inventoryMaterials])).flat().filter(isMaterialNeeded);
}

/**
 * Merges the lines of the same material on the same day, and adds up their quantities. With `separateEntries`, lines of
 * different diary entries stay separate. Materials are compared by their item code (`inid`), or by their description if
 * they have none.
 */
export function mergeMaterials(lines: readonly Remcost[], separateEntries: boolean): Remcost[] {
  const mergedLines = new Map<string, Remcost>();
  for (const line of lines) {
    const material = isValidKey(line.inid) ? line.inid : [line.rcdesc];
    const key = JSON.stringify([material, line.rcdateiso, separateEntries && line.ddid]);
    const previousLine = mergedLines.get(key);
    const sums = previousLine && {
      rcest: sum([previousLine.rcest, line.rcest]).toString(),
      rcact: sum([previousLine.rcact, line.rcact]).toString(),
      rcextra: sum([previousLine.rcextra, line.rcextra]).toString(),
    };
    mergedLines.set(key, { ...(previousLine ?? line), ...sums });
  }
  return [...mergedLines.values()];
}

/**
 * Reads the charges of a job that are on one of its invoices. If the office has moved a charge to another invoice, the
 * device may still have the old one, whose invoice no longer exists. The summary of a diary entry only contains charges
 * of open invoices (`cihupdated` "N").
 */
export async function readCharges({ rp, entry }: SummaryScope) {
  const [charges, invoices] = await Promise.all([custinvd.getByRp(rp), custinvh.getByRp(rp)]);
  const listedInvoices = invoices.filter(({ cihupdated }) => !entry || cihupdated === 'N');
  const invoiceNumbers = new Set(listedInvoices.map(({ ciinv }) => ciinv));
  return charges.filter(({ ciinv }) => invoiceNumbers.has(ciinv));
}

/** The columns that the lists of estimated and actual items need. */
const commonColumns = ['tableID', 'rcdesc', 'rcroom', 'rcto'] as const;
const estimatedColumns = [...commonColumns, 'rcest', 'rccubetot', 'rclbstotal', 'rckgstotal'] as const;
const artworkColumns = ['rcpackshortcut', 'rcitemmake', 'rcitemfinish', 'rcdepth', 'rcwidth', 'rcheight'] as const;
const actualColumns = [
  ...commonColumns,
  ...artworkColumns,
  'rctype',
  'inid',
  'rcno',
  'rcbarcode',
  'rckgs',
  'rclot',
] as const;

export type EstimatedLine = Pick<Remcost, (typeof estimatedColumns)[number]>;
export type ActualLine = Pick<Remcost, (typeof actualColumns)[number]>;

/**
 * Returns the filter for the items of a job. Works of art are assigned to the diary entry at which they are moved, so
 * its summary only contains those.
 */
const createItemFilter = ({ rp, entry, isFineArt }: SummaryScope) => ({
  rp,
  type: ITEM_TYPES,
  reminvent: 'Y',
  autocreate: 'N',
  diary: isFineArt && isValidKey(entry?.ddid) ? entry?.ddid : undefined,
});

/** Reads the estimated items ("E"): those that the surveyor expects to be moved. */
export const readEstimatedItems = (scope: SummaryScope): Promise<EstimatedLine[]> =>
  remcost.get({ ...createItemFilter(scope), estAct: 'E', noSort: true }, { fields: estimatedColumns });

/** Reads the actual items ("A"): those that the crew has packed. */
export const readActualItems = (scope: SummaryScope): Promise<ActualLine[]> =>
  remcost.get({ ...createItemFilter(scope), estAct: 'A' }, { fields: actualColumns });
