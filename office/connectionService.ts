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

/** Every sent row gets its answer; news repeats none of them, and nothing twice. */
function withoutDoubles(tables: RowsByTable): RowsByTable {
  const filled = Object.entries(tables).map(([table, rows]) => {
    const keyOf = (row: OfficeRow) => syncTables[table] && row[officeKeyColumn(table)];
    const told = new Set(rows.filter(({ tableID }) => tableID).map(keyOf));
    const isUntold = (row: OfficeRow) => !keyOf(row) || (!told.has(keyOf(row)) && told.add(keyOf(row)));
    return [table, rows.filter((row) => row.tableID || isUntold(row))] as [string, typeof rows];
  });
  return Object.fromEntries(filled.filter(([, rows]) => rows.length));
}

const isOnly = (type: string, { operations }: RequestBody): boolean =>
  operations.length === 1 && operations[0]!.fields.Type === type;

/** The connection service of one office. */
export class ConnectionService {
  #desk: OfficeState;
  /** Requests that belong together carry one id. The last of them may still come with a password just changed. */
  #sessions = new Map<string, string>();

  constructor(desk: OfficeState) {
    this.#desk = desk;
  }

  handleRequest(request: ServiceRequest): string {
    const { body, jobType } = request;
    const user = this.#whoIs(request);
    if (!body) return user ? 'TRUE' : WRONG_LOGIN;
    if (isOnly('Connect', body)) return 'TRUE';
    if (!user) return WRONG_LOGIN;
    if (body.header.syncID) this.#sessions.set(body.header.syncID, user);
    if (jobType) {
      const number = this.#desk.receiver.officeJobNumber(user, jobType.RNumber ?? '');
      addJobTypeCharges(this.#desk.database, number, (jobType.Type ?? '').split(','), user);
    }
    return this.#reply(user, body);
  }

  #whoIs({ name, password, body }: ServiceRequest): string | undefined {
    const session = body && isOnly('FinaliseSync', body) ? (body.header.syncID ?? '') : '';
    return this.#desk.staff.login(name, password) ?? this.#sessions.get(session);
  }

  /** Rows are stored first, whatever the answer to the rest will be. */
  #reply(user: string, { header, operations, records }: RequestBody): string {
    const taken = this.#desk.receiver.findTakenJobNumber(records, user);
    if (taken) return `FALSE Job ${taken} belongs to another customer.`;
    const received = this.#desk.receiver.store(records, user);
    if (!operations.length) return 'TRUE';
    const numbers = operations.flatMap(({ fields }) => fields.Rpid || []);
    const parts: Partial<RowsByTable>[] = [addMissingPrices(this.#desk.database, received, numbers, header, user)];
    // Who only sends hears what became of his rows, and no news.
    for (const job of header.sendOnly === 'Yes' ? [] : operations) {
      const question: UserOperation = { ...job, header, user };
      const name = job.fields.Type ?? '';
      const answer = operationHandlers[name]?.(this.#desk, question) ?? `FALSE The office does not know "${name}".`;
      if (typeof answer !== 'string') parts.push(answer);
      else if (answer !== 'TRUE') return answer;
    }
    const tables = withoutDoubles(mergeTables(parts));
    if (!Object.keys(tables).length) return 'TRUE';
    return JSON.stringify(hasZerosForEmpty(this.#desk.database.company) ? fillEmptyValues(tables) : tables);
  }
}
