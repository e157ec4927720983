import { database } from '#database/database';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { getParameter, isSettingOn } from '#session/codes';
import { config } from '#session/config';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The number of the object for which a report is opened. */
    cnumber: string;
    rcbarcode: string;
    object: Code;
  }
}

export const OBJECT_TYPES = 'Container,Crate,Inventory,Location,Object,Storage';

export interface MoveState {
  /** Whether the object was moved on this device, and the office hasn't received that yet. */
  isUnconfirmed?: boolean;
}

/** An object as it is stored in the warehouse. `code` is the container in which it is packed. */
export type WarehouseObject = Code & MoveState & { code?: Code };

/** An object as a line of a job, together with the columns of its row in the warehouse. `code.record` is that row. */
export type ObjectLine = Remcost & MoveState & Partial<Omit<Code, keyof Remcost>> & { code?: { record: Code } };

/** Compares two codes or numbers without regard to case. */
export const isSameCode = (code: unknown, otherCode: string): boolean =>
  String(code ?? '').toUpperCase() === otherCode.toUpperCase();

export const shouldShowExtraInfo = (): boolean => isSettingOn('ExtraObjectInfoSettings');

export const isWarehouseCustomer = (): boolean =>
  !!config.warehousePrefix && getParameter('CompCode').toUpperCase().startsWith(config.warehousePrefix.toUpperCase());

/**
 * Reads objects of the warehouse by their codes or numbers. If two objects have the same one, the newer row is
 * returned.
 */
async function readObjectsBy(column: 'ccode' | 'cnumber', values: readonly string[]): Promise<Map<string, Code>> {
  const val = [...new Set(values)].filter(Boolean);
  if (!val.length) return new Map();
  const rows = await code.get(
    [
      { name: 'ctype', op: 'eq', val: 'Object' },
      { name: column, op: 'in', val },
    ],
    'tableID',
  );
  return new Map(rows.map((row) => [row[column], row]));
}

export const readObjectByNumber = async (cnumber: string): Promise<Code | undefined> =>
  (await readObjectsBy('cnumber', [cnumber])).get(cnumber);

/**
 * Returns the ids of all rows whose new location is still in the change log. The columns are `clocation` and
 * `rclocation`.
 */
async function readUnconfirmedMoves(table: 'Code' | 'Remcost'): Promise<Set<number>> {
  const query = `SELECT sid FROM Sync WHERE stable = '${table}' AND sstatus = 'M' AND sdata LIKE '%clocation%'`;
  return new Set((await database.qp<{ sid: string }>({ query })).map(({ sid }) => Number(sid)));
}

/**
 * Adds to objects of the warehouse the containers in which they are packed (`cpackapply` is the container's number).
 */
export async function joinContainers<R extends Code>(objects: readonly R[]): Promise<(R & WarehouseObject)[]> {
  const containers = await readObjectsBy(
    'cnumber',
    objects.map(({ cpackapply }) => cpackapply),
  );
  const movedIds = await readUnconfirmedMoves('Code');
  return objects.map((object) => ({
    ...object,
    code: containers.get(object.cpackapply),
    isUnconfirmed: movedIds.has(object.tableID),
  }));
}

/**
 * Returns the columns of an object that are added to its line in a job. Its location and its container are left out
 * (`clocation`, `cpackapply`, `cpacktype`), because the line knows them better.
 */
const selectSharedColumns = (object: Code): Partial<Code> =>
  Object.fromEntries(
    Object.entries(object).filter(([column]) => /^c(?!hid|location|packapply|packtype$)|label$/.test(column)),
  );

/**
 * Adds to the lines of a job what the warehouse has stored about their objects. A line names its object by the code
 * (`inid`). The number isn't used, because another object may have the same one.
 */
export async function joinWarehouseObjects<R extends Remcost>(lines: readonly R[]): Promise<(R & ObjectLine)[]> {
  const objects = await readObjectsBy(
    'ccode',
    lines.map(({ inid }) => inid),
  );
  const movedIds = await readUnconfirmedMoves('Remcost');
  return lines.map((line) => {
    const object = objects.get(line.inid);
    const objectColumns = object && { ...selectSharedColumns(object), code: { record: object } };
    return { ...line, isUnconfirmed: movedIds.has(line.tableID), ...objectColumns };
  });
}
