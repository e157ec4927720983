import { database } from '#database/database';
import type { JobLine, ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { getParameter, isSettingOn } from '#session/codes';
import { config } from '#session/config';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The number of the object for which a report is opened. */
    cnumber: string;
    rcbarcode: string;
    object: ReferenceData;
  }
}

export const OBJECT_TYPES = 'Container,Crate,Inventory,Location,Object,Storage';

export interface MoveState {
  /** Whether the object was moved on this device, and the server hasn't received the move yet. */
  isUnconfirmed?: boolean;
}

/** An object as it is stored in the warehouse. `code` is the container in which it is packed. */
export type WarehouseObject = ReferenceData & MoveState & { code?: ReferenceData };

/** An object as an item of a job, with the columns of its row in the warehouse. `code.record` is the row itself. */
export type ObjectLine = JobLine &
  MoveState &
  Partial<Omit<ReferenceData, keyof JobLine>> & { code?: { record: ReferenceData } };

/** Compares two codes or numbers without regard to case. */
export const isSameCode = (code: unknown, otherCode: string): boolean =>
  String(code ?? '').toUpperCase() === otherCode.toUpperCase();

/** Whether the office has turned on more details for works of art, such as the size of their containers. */
export const shouldShowExtraInfo = (): boolean => isSettingOn('ExtraObjectInfoSettings');

/**
 * Whether the company that uses the app is the one with its own warehouse features, such as seals and pallets. Its
 * company code starts with `warehousePrefix`.
 */
export const hasSealsAndPallets = (): boolean =>
  !!config.warehousePrefix && getParameter('CompCode').toUpperCase().startsWith(config.warehousePrefix.toUpperCase());

/**
 * Reads warehouse objects, such as works of art, by their codes (`ccode`) or numbers (`cnumber`), and returns them by
 * this value. If two objects have the same code or number, the newer row is returned.
 */
async function readObjectsBy(
  column: 'ccode' | 'cnumber',
  values: readonly string[],
): Promise<Map<string, ReferenceData>> {
  const distinctValues = [...new Set(values)].filter(Boolean);
  if (!distinctValues.length) return new Map();
  const objects = await code.get(
    [
      { name: 'ctype', op: 'eq', val: 'Object' },
      { name: column, op: 'in', val: distinctValues },
    ],
    'tableID', // in the order in which they were stored
  );
  return new Map(objects.map((object) => [object[column], object]));
}

export const readObjectByNumber = async (number: string): Promise<ReferenceData | undefined> =>
  (await readObjectsBy('cnumber', [number])).get(number);

/**
 * Returns the row IDs of all objects that were moved on this device, and whose move is still in the change log
 * (`Sync`), because the server hasn't confirmed it. The location is in the column `clocation` or `rclocation`.
 */
async function readUnconfirmedMoves(table: 'Code' | 'Remcost'): Promise<Set<number>> {
  const query = `SELECT sid FROM Sync WHERE stable = '${table}' AND sstatus = 'M' AND sdata LIKE '%clocation%'`;
  return new Set((await database.qp<{ sid: string }>({ query })).map(({ sid }) => Number(sid)));
}

/**
 * Adds to each object of the warehouse the container in which it is packed (`code`), and whether its last move is still
 * unconfirmed.
 */
export async function joinContainers<R extends ReferenceData>(objects: readonly R[]): Promise<(R & WarehouseObject)[]> {
  const containerNumbers = objects.map(({ cpackapply }) => cpackapply);
  const containers = await readObjectsBy('cnumber', containerNumbers);
  const movedIds = await readUnconfirmedMoves('Code');
  return objects.map((object) => ({
    ...object,
    code: containers.get(object.cpackapply),
    isUnconfirmed: movedIds.has(object.tableID),
  }));
}

/** Matches columns of the warehouse, such as "cdesc" and "projnolabel", but not those of the location and container. */
const SHARED_COLUMN = /^c(?!hid|location|packapply|packtype$)|label$/;

/**
 * Returns the columns of a warehouse object that are added to the object's item in a job. The location and the
 * container are left out, because the item's own values are more up to date.
 */
const selectSharedColumns = (object: ReferenceData): Partial<ReferenceData> =>
  Object.fromEntries(Object.entries(object).filter(([column]) => SHARED_COLUMN.test(column)));

/**
 * Adds to the items of a job what the warehouse has stored about them. Items without an object in the warehouse stay as
 * they are. The objects are found by their codes, because two objects may have the same number. `code.record` is the
 * whole object, for functions that change it or show values that the item has itself.
 */
export async function joinWarehouseObjects<R extends JobLine>(lines: readonly R[]): Promise<(R & ObjectLine)[]> {
  const objectCodes = lines.map(({ inid: objectCode }) => objectCode);
  const objectsByCode = await readObjectsBy('ccode', objectCodes);
  const movedIds = await readUnconfirmedMoves('Remcost');
  return lines.map((line) => {
    const object = objectsByCode.get(line.inid);
    const objectColumns = object && { ...selectSharedColumns(object), code: { record: object } };
    return { ...line, isUnconfirmed: movedIds.has(line.tableID), ...objectColumns };
  });
}
