/*
 * Answers a device's request with one text: "TRUE", a refusal that starts with "FALSE", or JSON
 * with rows by table. The login is checked first, then the sent rows are stored, and then each job
 * adds its rows to the reply. At the end these parts are joined and freed of doubles. The users
 * remembered by `syncID` outlive a request, and a later one can rely on them.
 */
import { syncTables } from '#database/map/syncTables';
import type { Desk, Question } from './answers/answer';
import { answers } from './answers/answers';
import { join } from './answers/jobs';
import { keyColumn } from './books';
import { type Tables, writesZeros } from './company/company';
import type { Cells } from './company/table';
import { addJobTypes } from './jobTypes';
import { withPrices } from './prices';
import type { SyncMessage } from './readMessage';
import type { ServiceRequest } from './request';
import { withZeros } from './zeros';

const WRONG_LOGIN = 'FALSE The office does not know this name and password.';

/** Every sent row gets its answer; news repeats none of them, and nothing twice. */
function withoutDoubles(tables: Tables): Tables {
  const filled = Object.entries(tables).map(([table, rows]) => {
    // Rows without a key, and rows of a table that `syncTables` doesn't have, give no key here and
    // are kept.
    const keyOf = (row: Cells) => syncTables[table] && row[keyColumn(table)];
    const told = new Set(rows.filter(({ tableID }) => tableID).map(keyOf));
    // `add` returns the set, which is truthy, so the first row with a key is kept and noted in one
    // step. Of the rows K1 with a `tableID`, K1, K2 and K2, the first and the third remain.
    const isUntold = (row: Cells) => !keyOf(row) || (!told.has(keyOf(row)) && told.add(keyOf(row)));
    return [table, rows.filter((row) => row.tableID || isUntold(row))] as [string, typeof rows];
  });
  return Object.fromEntries(filled.filter(([, rows]) => rows.length));
}

const isOnly = (type: string, { jobs }: SyncMessage): boolean => jobs.length === 1 && jobs[0]!.fields.Type === type;

/** The connection service of one office. */
export class Service {
  #desk: Desk;
  /** Requests that belong together carry one id. The last of them may still come with a password just changed. */
  #sessions = new Map<string, string>();

  constructor(desk: Desk) {
    this.#desk = desk;
  }

  answer(request: ServiceRequest): string {
    const { message, jobType } = request;
    const user = this.#whoIs(request);
    if (!message) return user ? 'TRUE' : WRONG_LOGIN;
    // `Connect` gets its answer before the login is judged, so the order of these lines matters.
    if (isOnly('Connect', message)) return 'TRUE';
    if (!user) return WRONG_LOGIN;
    if (message.header.syncID) this.#sessions.set(message.header.syncID, user);
    if (jobType) {
      const number = this.#desk.reception.jobNumber(user, jobType.RNumber ?? '');
      addJobTypes(this.#desk.books, number, (jobType.Type ?? '').split(','), user);
    }
    return this.#reply(user, message);
  }

  #whoIs({ name, password, message }: ServiceRequest): string | undefined {
    // Name and password are tried first. Only a message whose single job is `FinaliseSync` can
    // fall back on the user remembered under its `syncID`.
    const session = message && isOnly('FinaliseSync', message) ? (message.header.syncID ?? '') : '';
    return this.#desk.staff.login(name, password) ?? this.#sessions.get(session);
  }

  /** Rows are stored first, whatever the answer to the rest will be. */
  #reply(user: string, { header, jobs, records }: SyncMessage): string {
    // This has to come before `store`: a request refused here leaves none of its rows behind.
    const taken = this.#desk.reception.takenNumber(records, user);
    if (taken) return `FALSE Job ${taken} belongs to another customer.`;
    const received = this.#desk.reception.store(records, user);
    if (!jobs.length) return 'TRUE';
    // `flatMap` drops the empty lists, so jobs with `Rpid` "R1" and without one give just ["R1"].
    const numbers = jobs.flatMap(({ fields }) => fields.Rpid || []);
    const parts: Partial<Tables>[] = [withPrices(this.#desk.books, received, numbers, header, user)];
    // Who only sends hears what became of his rows, and no news.
    for (const job of header.sendOnly === 'Yes' ? [] : jobs) {
      const question: Question = { ...job, header, user };
      const name = job.fields.Type ?? '';
      const answer = answers[name]?.(this.#desk, question) ?? `FALSE The office does not know "${name}".`;
      // Rows are collected, and "TRUE" adds nothing. Any other text ends the loop and replaces the
      // whole reply, also the rows collected from earlier jobs.
      if (typeof answer !== 'string') parts.push(answer);
      else if (answer !== 'TRUE') return answer;
    }
    const tables = withoutDoubles(join(parts));
    if (!Object.keys(tables).length) return 'TRUE';
    return JSON.stringify(writesZeros(this.#desk.books.company) ? withZeros(tables) : tables);
  }
}
