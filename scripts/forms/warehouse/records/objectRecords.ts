import { database } from '#database/database';
import type { Code, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { getParameter, isSettingOn } from '#session/codes';
import { config } from '#session/config';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The object that a report is asked for. */
    cnumber: string;
    rcbarcode: string;
    object: Code;
  }
}

export const OBJECT_TYPES = 'Container,Crate,Inventory,Location,Object,Storage';

/** A job's line is moved on the device first: until that has been sent, the office may believe it to be elsewhere. */
export interface MoveState {
  isUnconfirmed?: boolean;
}

/** An object as the warehouse knows it; `code` is the container that it is packed in. */
export type WarehouseObject = Code & MoveState & { code?: Code };

/** An object as a line of a job, with all that the warehouse knows of it; `code.record` is its row there. */
export type ObjectLine = Remcost & MoveState & Partial<Omit<Code, keyof Remcost>> & { code?: { record: Code } };

export const isSameCode = (one: unknown, other: string): boolean =>
  String(one ?? '').toUpperCase() === other.toUpperCase();

export const shouldShowExtraInfo = (): boolean => isSettingOn('ExtraObjectInfoSettings');

export const isWarehouseCustomer = (): boolean =>
  !!config.warehousePrefix && getParameter('CompCode').toUpperCase().startsWith(config.warehousePrefix.toUpperCase());

/** Of two objects with the same key, the later one counts. */
async function objectsBy(name: 'ccode' | 'cnumber', keys: readonly string[]): Promise<Map<string, Code>> {
  const val = [...new Set(keys)].filter(Boolean);
  if (!val.length) return new Map();
  const rows = await code.get(
    [
      { name: 'ctype', op: 'eq', val: 'Object' },
      { name, op: 'in', val },
    ],
    'tableID',
  );
  return new Map(rows.map((row) => [row[name], row]));
}

export const readObjectByNumber = async (cnumber: string): Promise<Code | undefined> =>
  (await objectsBy('cnumber', [cnumber])).get(cnumber);

/** The row ids of which a new location waits in the change log. */
async function unconfirmed(table: 'Code' | 'Remcost'): Promise<Set<number>> {
  const query = `SELECT sid FROM Sync WHERE stable = '${table}' AND sstatus = 'M' AND sdata LIKE '%clocation%'`;
  return new Set((await database.qp<{ sid: string }>({ query })).map(({ sid }) => Number(sid)));
}

export async function joinContainers<R extends Code>(rows: readonly R[]): Promise<(R & WarehouseObject)[]> {
  const containers = await objectsBy(
    'cnumber',
    rows.map(({ cpackapply }) => cpackapply),
  );
  const moved = await unconfirmed('Code');
  return rows.map((row) => ({ ...row, code: containers.get(row.cpackapply), isUnconfirmed: moved.has(row.tableID) }));
}

/** All that the warehouse says of an object, but for where it is and what it is packed in: there the line is newer. */
const knownOf = (record: Code): Partial<Code> =>
  Object.fromEntries(
    Object.entries(record).filter(([column]) => /^c(?!hid|location|packapply|packtype$)|label$/.test(column)),
  );

/** A line's `inid` is its object's code, never its number: that may be another object's. */
export async function joinObjectCodes<R extends Remcost>(lines: readonly R[]): Promise<(R & ObjectLine)[]> {
  const objects = await objectsBy(
    'ccode',
    lines.map(({ inid }) => inid),
  );
  const moved = await unconfirmed('Remcost');
  return lines.map((line) => {
    const record = objects.get(line.inid);
    return { ...line, isUnconfirmed: moved.has(line.tableID), ...(record && { ...knownOf(record), code: { record } }) };
  });
}
