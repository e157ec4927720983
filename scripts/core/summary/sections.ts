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

/** A whole job, or one of its diary entries. */
export interface SummaryScope {
  /** The job number. */
  rp: string;
  entry?: Pick<DiaryEntry, 'ddid'>;
  isFineArt: boolean;
}

/** `driver` has the names of a vehicle's crew. */
export type ResourceLine = JobLine & { driver?: string };

/**
 * Leaves out service providers (`ccisdsp`), and the customer and the addresses of the move, which the summary shows
 * elsewhere.
 */
export const readAddresses = ({ rp }: SummaryScope) =>
  custcon.get([
    { name: 'rpidnumber', op: 'key', val: rp },
    { name: 'ccisdsp', op: 'neq', val: 'Y' },
    { name: 'cctype', op: 'nin', val: ['Transferee', 'Uplift', 'Delivery', getText('Uplift')] },
  ]);

/** "O" is the diary of operations. Some offices only want its entries from yesterday to tomorrow. */
export function readJobDiary({ rp }: SummaryScope): Promise<DiaryEntry[]> {
  const dateRange = getSetting('DiarySummaryDates').check('Yes')
    ? diary.wrapper(plainDates.daysFromNow(-1), plainDates.daysFromNow(1))
    : {};
  return diary.get({ ...dateRange, rp, diary: 'O' });
}

/** A line without a date gets the date of its diary entry. */
export function fillInDates(lines: readonly JobLine[], entries: readonly DiaryEntry[]): JobLine[] {
  const entriesById = new Map(entries.map((entry) => [entry.ddid, entry]));
  return lines.map((line) => {
    const { rcdate: date, ddid: entryId } = line;
    const entry = !date && entryId && entriesById.get(entryId);
    return entry ? { ...line, rcdate: entry.dddate, rcdateiso: entry.dddateiso } : line;
  });
}

export const readLabour = ({ rp, entry }: SummaryScope) => readCrewLines({ rp, type: 'Labour', ddid: entry?.ddid });

export async function readVehicles({ rp: jobNumber, entry }: SummaryScope): Promise<ResourceLine[]> {
  const vehicles = await readCrewLines({ rp: jobNumber, type: 'Vehicle', ddid: entry?.ddid });
  if (!entry) return vehicles;
  const addDriver = async (vehicle: JobLine) => {
    const { rcid: vehicleKey } = vehicle;
    const crew = vehicleKey ? await remcost.getByApplyid(vehicleKey) : [];
    return { ...vehicle, driver: crew.map(({ rcno: name }) => name).join(', ') };
  };
  return Promise.all(vehicles.map(addDriver));
}

export async function readMaterials({ rp: jobNumber, entry }: SummaryScope): Promise<JobLine[]> {
  const bookedMaterials = remcost.get({ rp: jobNumber, type: 'Packing,Crate,Office', reminvent: 'N' });
  const inventoryMaterials = entry ? remcost.get({ rp: jobNumber, type: 'Crate,Office', reminvent: 'Y' }) : [];
  return (await Promise.all([bookedMaterials, inventoryMaterials])).flat().filter(isMaterialNeeded);
}

/** The same material on the same day is listed once, with the sum of its quantities. */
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
      rcest: sum([previous.rcest, material.rcest]).toString(),
      rcact: sum([previous.rcact, material.rcact]).toString(),
      rcextra: sum([previous.rcextra, material.rcextra]).toString(),
    };
    mergedMaterials.set(key, { ...(previous ?? material), ...sums });
  }
  return [...mergedMaterials.values()];
}

/** The charges of a deleted invoice are left out, because the office has moved them to another one. */
export async function readCharges({ rp: jobNumber, entry }: SummaryScope) {
  const [charges, invoices] = await Promise.all([custinvd.getByRp(jobNumber), custinvh.getByRp(jobNumber)]);
  const listedInvoices = entry ? invoices.filter(({ cihupdated }) => cihupdated === 'N') : invoices;
  const invoiceIds = new Set(listedInvoices.map(({ ciinv: invoiceId }) => invoiceId));
  return charges.filter(({ ciinv: invoiceId }) => invoiceIds.has(invoiceId));
}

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
 * Works of art are assigned to the diary entry at which they are moved. So the summary of a diary entry only contains
 * its own works of art.
 */
const createItemFilter = ({ rp, entry, isFineArt }: SummaryScope) => ({
  rp,
  type: ITEM_TYPES,
  reminvent: 'Y',
  autocreate: 'N',
  diary: isFineArt && isValidKey(entry?.ddid) ? entry?.ddid : undefined,
});

export const readEstimatedItems = (scope: SummaryScope): Promise<EstimatedLine[]> =>
  remcost.get({ ...createItemFilter(scope), estAct: 'E', noSort: true }, { fields: estimatedColumns });

export const readActualItems = (scope: SummaryScope): Promise<ActualLine[]> =>
  remcost.get({ ...createItemFilter(scope), estAct: 'A' }, { fields: actualColumns });
