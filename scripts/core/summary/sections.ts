import type { DiaryEntry, JobLine } from '#database/rows';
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
  entry?: Pick<DiaryEntry, 'ddid'>;
  isFineArt: boolean;
}

/** A line for a vehicle, a person or a material. A vehicle can have the names of its crew. */
export type ResourceLine = JobLine & { driver?: string };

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

/**
 * Reads a job's entries in the diary of operations ("O"). Some offices only want those from yesterday to tomorrow:
 * `diary.wrapper` creates the filter for these days.
 */
export function readJobDiary({ rp }: SummaryScope): Promise<DiaryEntry[]> {
  const dateRange = getSetting('DiarySummaryDates').check('Yes')
    ? diary.wrapper(plainDates.daysFromNow(-1), plainDates.daysFromNow(1))
    : {};
  return diary.get({ ...dateRange, rp, diary: 'O' });
}

/**
 * Adds the missing dates of crew, vehicles and materials (`lines`) for the summary of a job. A line without a date gets
 * the date of its diary entry.
 */
export function fillInDates(lines: readonly JobLine[], entries: readonly DiaryEntry[]): JobLine[] {
  const entriesById = new Map(entries.map((entry) => [entry.ddid, entry]));
  return lines.map((line) => {
    const { rcdate: date, ddid: entryId } = line;
    const entry = !date && entryId && entriesById.get(entryId);
    return entry ? { ...line, rcdate: entry.dddate, rcdateiso: entry.dddateiso } : line;
  });
}

export const readLabour = ({ rp, entry }: SummaryScope) => readCrewLines({ rp, type: 'Labour', ddid: entry?.ddid });

/**
 * Reads the vehicles for the summary of a job or of one diary entry. For a diary entry, also adds the names of the crew
 * that drives each vehicle.
 */
export async function readVehicles({ rp: jobNumber, entry }: SummaryScope): Promise<ResourceLine[]> {
  const vehicles = await readCrewLines({ rp: jobNumber, type: 'Vehicle', ddid: entry?.ddid });
  if (!entry) return vehicles;
  const addDriver = async (vehicle: JobLine) => {
    const { rcid: vehicleKey } = vehicle;
    // `getByApplyid` reads the crew that is assigned to a vehicle.
    const crew = vehicleKey ? await remcost.getByApplyid(vehicleKey) : [];
    return { ...vehicle, driver: crew.map(({ rcno: name }) => name).join(', ') };
  };
  return Promise.all(vehicles.map(addDriver));
}

/**
 * Reads the packing materials for the summary of a job. The summary of a diary entry also contains the materials that
 * the crew has entered in the inventory (`reminvent` "Y").
 */
export async function readMaterials({ rp: jobNumber, entry }: SummaryScope): Promise<JobLine[]> {
  const bookedMaterials = remcost.get({ rp: jobNumber, type: 'Packing,Crate,Office', reminvent: 'N' });
  const inventoryMaterials = entry ? remcost.get({ rp: jobNumber, type: 'Crate,Office', reminvent: 'Y' }) : [];
  return (await Promise.all([bookedMaterials, inventoryMaterials])).flat().filter(isMaterialNeeded);
}

/**
 * Merges packing materials for the summary of a job: the same material on the same day is listed once, with the sum of
 * its quantities. With `separateEntries`, materials of different diary entries aren't merged.
 */
export function mergeMaterials(materials: readonly JobLine[], separateEntries: boolean): JobLine[] {
  const mergedMaterials = new Map<string, JobLine>();
  for (const material of materials) {
    const { inid: itemCode, rcdesc: description, rcdateiso: date, ddid: entryId } = material;
    // A material that the crew has typed has no item code, so compare its description. The description is wrapped in an
    // array, so that it never equals an item code.
    const identity = isValidKey(itemCode) ? itemCode : [description];
    const key = JSON.stringify([identity, date, separateEntries && entryId]);
    const previous = mergedMaterials.get(key);
    const sums = previous && {
      rcest: sum([previous.rcest, material.rcest]).toString(), // estimated
      rcact: sum([previous.rcact, material.rcact]).toString(), // used
      rcextra: sum([previous.rcextra, material.rcextra]).toString(), // taken along in addition
    };
    mergedMaterials.set(key, { ...(previous ?? material), ...sums });
  }
  return [...mergedMaterials.values()];
}

/**
 * Reads the charges of a job, which are the lines of its invoices. Leaves out charges whose invoice no longer exists:
 * the office has moved them to another invoice. The summary of a diary entry only contains charges of open invoices.
 */
export async function readCharges({ rp: jobNumber, entry }: SummaryScope) {
  const [charges, invoices] = await Promise.all([custinvd.getByRp(jobNumber), custinvh.getByRp(jobNumber)]);
  // `cihupdated` is "N" as long as an invoice is open.
  const listedInvoices = entry ? invoices.filter(({ cihupdated }) => cihupdated === 'N') : invoices;
  const invoiceIds = new Set(listedInvoices.map(({ ciinv: invoiceId }) => invoiceId));
  return charges.filter(({ ciinv: invoiceId }) => invoiceIds.has(invoiceId));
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

export type EstimatedLine = Pick<JobLine, (typeof estimatedColumns)[number]>;
export type ActualLine = Pick<JobLine, (typeof actualColumns)[number]>;

/**
 * Returns the filter that finds the inventory items for a summary. Works of art are assigned to the diary entry at
 * which they are moved. So the summary of a diary entry only contains its own works of art.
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
