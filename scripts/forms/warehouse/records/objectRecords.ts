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

/** `code` is the container in which the object is packed. */
export type WarehouseObject = ReferenceData & MoveState & { code?: ReferenceData };

/** An object on a job, with the columns of its row in the warehouse. `code.record` is that row itself. */
export type ObjectLine = JobLine &
  MoveState &
  Partial<Omit<ReferenceData, keyof JobLine>> & { code?: { record: ReferenceData } };

/** Ignores upper and lower case. */
export const isSameCode = (code: unknown, otherCode: string): boolean =>
  String(code ?? '').toUpperCase() === otherCode.toUpperCase();

export const shouldShowExtraInfo = (): boolean => isSettingOn('ExtraObjectInfoSettings');

/** Only one company uses seals and pallets. Its company code starts with `warehousePrefix`. */
export const hasSealsAndPallets = (): boolean =>
  !!config.warehousePrefix && getParameter('CompCode').toUpperCase().startsWith(config.warehousePrefix.toUpperCase());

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
    'tableID', // if two objects have the same number, the newer one counts
  );
  return new Map(objects.map((object) => [object[column], object]));
}

export const readObjectByNumber = async (number: string): Promise<ReferenceData | undefined> =>
  (await readObjectsBy('cnumber', [number])).get(number);

/** In the change log, `sid` is the row ID, and `sdata` has the changed columns, such as `rclocation`. */
async function readUnconfirmedMoves(table: 'Code' | 'Remcost'): Promise<Set<number>> {
  const query = `SELECT sid FROM Sync WHERE stable = '${table}' AND sstatus = 'M' AND sdata LIKE '%clocation%'`;
  return new Set((await database.qp<{ sid: string }>({ query })).map(({ sid }) => Number(sid)));
}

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

/**
 * Matches columns of the warehouse that are added to the object's line in a job, such as "cdesc" and "projnolabel". The
 * line has a location and a container of its own, which are more up to date.
 */
const SHARED_COLUMN = /^c(?!hid|location|packapply|packtype$)|label$/;

const selectSharedColumns = (object: ReferenceData): Partial<ReferenceData> =>
  Object.fromEntries(Object.entries(object).filter(([column]) => SHARED_COLUMN.test(column)));

/** The objects are found by their codes, because two objects may have the same number. */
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
