import { syncTables } from '#database/map/syncTables';
import { hasZerosForEmpty, type RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';
import { fillEmptyValues } from './emptyValues';
import { addJobTypeCharges } from './jobTypes';
import { officeKeyColumn } from './officeDatabase';
import { mergeTables } from './operations/jobs';
import type { OfficeState, UserOperation } from './operations/operationHandler';
import { operationHandlers } from './operations/operationHandlers';
import { addMissingPrices } from './prices';
import type { ServiceRequest } from './request';
import type { RequestBody } from './requestBody';

const WRONG_LOGIN = 'FALSE The office does not know this name and password.';

/**
 * A row with a `tableID` is the reply to a row that the device has sent, and is always kept. All other rows are
 * updates, and several operations may have found the same one.
 */
function removeDuplicateUpdates(tables: RowsByTable): RowsByTable {
  const reducedTables = Object.entries(tables).map(([table, rows]): [string, OfficeRow[]] => {
    // Rows that the device can't sync, such as the parts of a file, have no key.
    const getKey = (row: OfficeRow) => syncTables[table] && row[officeKeyColumn(table)];
    const includedKeys = new Set(rows.filter(({ tableID }) => tableID).map(getKey));
    const isFirstWithKey = (row: OfficeRow) => {
      const key = getKey(row);
      if (!key) return true;
      if (includedKeys.has(key)) return false;
      includedKeys.add(key);
      return true;
    };
    return [table, rows.filter((row) => row.tableID || isFirstWithKey(row))];
  });
  return Object.fromEntries(reducedTables.filter(([, rows]) => rows.length));
}

const hasOnlyOperation = (type: string, { operations }: RequestBody): boolean =>
  operations.length === 1 && operations[0]!.fields.Type === type;

/** A reply is the JSON of rows by table, or a text that begins with "TRUE" or "FALSE". */
export class ConnectionService {
  #office: OfficeState;
  /** The users by `syncID`, which is the same in all requests that belong to one action of the user. */
  #usersBySyncId = new Map<string, string>();

  constructor(office: OfficeState) {
    this.#office = office;
  }

  handleRequest(request: ServiceRequest): string {
    const { body, jobType } = request;
    const user = this.#findUser(request);
    if (!body) return user ? 'TRUE' : WRONG_LOGIN;
    if (hasOnlyOperation('Connect', body)) return 'TRUE';
    if (!user) return WRONG_LOGIN;
    if (body.header.syncID) this.#usersBySyncId.set(body.header.syncID, user);
    if (jobType) {
      const jobNumber = this.#office.receiver.getOfficeJobNumber(user, jobType.RNumber ?? '');
      addJobTypeCharges(this.#office.database, jobNumber, (jobType.Type ?? '').split(','), user);
    }
    return this.#createReply(user, body);
  }

  /**
   * The request "FinaliseSync", which ends an action of the user, is also accepted with an old password, because this
   * action may have changed the password.
   */
  #findUser({ name, password, body }: ServiceRequest): string | undefined {
    const syncId = body && hasOnlyOperation('FinaliseSync', body) ? (body.header.syncID ?? '') : '';
    return this.#office.staff.login(name, password) ?? this.#usersBySyncId.get(syncId);
  }

  /** The rows stay stored even if an operation fails. */
  #createReply(user: string, { header, operations, records }: RequestBody): string {
    const { database, receiver } = this.#office;
    const takenJobNumber = receiver.findTakenJobNumber(records, user);
    if (takenJobNumber) return `FALSE Job ${takenJobNumber} belongs to another customer.`;
    const storedRows = receiver.store(records, user);
    if (!operations.length) return 'TRUE';
    const jobNumbers = operations.flatMap(({ fields }) => fields.Rpid || []);
    const results: Partial<RowsByTable>[] = [addMissingPrices(database, storedRows, jobNumbers, header, user)];
    // With `sendOnly`, the device only wants the replies to its own rows, and no updates.
    for (const operation of header.sendOnly === 'Yes' ? [] : operations) {
      const userOperation: UserOperation = { ...operation, header, user };
      const type = operation.fields.Type ?? '';
      const handleOperation = operationHandlers[type];
      const result = handleOperation?.(this.#office, userOperation) ?? `FALSE The office does not know "${type}".`;
      if (typeof result !== 'string') results.push(result);
      else if (result !== 'TRUE') return result;
    }
    const tables = removeDuplicateUpdates(mergeTables(results));
    if (!Object.keys(tables).length) return 'TRUE';
    return JSON.stringify(hasZerosForEmpty(database.company) ? fillEmptyValues(tables) : tables);
  }
}
