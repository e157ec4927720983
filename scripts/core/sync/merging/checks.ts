import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { IS_ENTERED } from '#database/writing/changeLog';
import type { Statement } from '#device/sql/sql';
import { namesIn } from '#records/items/checks/checkColumns';
import {
  arranged,
  type BothLines,
  type CheckChanges,
  changesSince,
  foundIn,
  mergeChecks,
  mergeMarks,
  surplusOf,
} from '#records/items/checks/mergeChecks';
import { groupBy } from '#values/lists';
import type { Run } from '../engine/run';
import type { Incoming } from '../receiving/incoming';
import { readEdits } from './memory';
import { ownChange } from './ownChange';

/*
 * Marks go by the position of their check in the job's list. When the office has another list than this device, on
 * which marks wait to be sent, both are brought under one.
 */

type Line = Remcost & { edited: string; isTicked: number };

/** The lines under checks of the jobs in whose inventory marks or checks wait to be sent; the last check may be gone. */
function readLines({ db }: Run, jobs: readonly unknown[], settled: readonly number[]): Promise<Line[]> {
  const query = `WITH waiting AS MATERIALIZED (
      SELECT CAST(sid AS INTEGER) AS id, sfk, group_concat(iif(sstatus = 'A' OR sdata = '', '*', sdata)) AS edited,
      max(sstatus = 'A' OR sdata = '' OR EXISTS (SELECT 1 FROM json_each('["' || replace(sdata, ',', '","') || '"]') AS cell
        WHERE cell.value LIKE 'rcmarkoff%' AND ${IS_ENTERED})) AS isTicked
      FROM Sync WHERE stable = 'Remcost' AND sstatus != 'D' AND sfk IN (SELECT value FROM json_each(?))
      AND (sstatus = 'A' OR sdata = '' OR instr(sdata, 'rcmark')) AND tableID NOT IN (SELECT value FROM json_each(?))
      GROUP BY sid)
    SELECT Remcost.*, coalesce(edited, '') AS edited, isTicked FROM Remcost LEFT JOIN waiting ON id = tableID
    WHERE (rcmarktypeall != '' OR instr(edited, 'rcmarktypeall')) AND rpidnumber IN (SELECT sfk FROM waiting)`;
  return database.qp<Line>({ query, values: [JSON.stringify(jobs), JSON.stringify(settled)], db });
}

/** What the merged line has of its own goes to the office. A new one is known by its key. */
function write({ own, edited }: BothLines, received: Partial<Remcost>, merged: Partial<Remcost>): Statement[] {
  const isOwn = (column: string) => !!own && (edited.has('*') || edited.has(column));
  const taken = Object.entries(received).filter(([column]) => !isOwn(column));
  const stored: Record<string, unknown> = { ...own, ...Object.fromEntries(taken) };
  const news = Object.entries(merged).filter(([column, text]) => (stored[column] ?? '') !== text);
  const changes = Object.fromEntries(news) as Record<string, string>;
  if (own) return ownChange('Remcost', changes, own.tableID, { theirs: received });
  // Another item of the job may have the same number.
  return ownChange('Remcost', changes, `Y${received.riid}`, { key: 'rcinvent || riid' });
}

/**
 * The office's list, where it is another one. Without any, a colleague has deleted the last check; but a line that was
 * added after the checks were named has none either, until somebody here finds it.
 */
function otherList(own: readonly Line[], copies: ReadonlyMap<number, Partial<Remcost>>): string | undefined {
  const list = own[0]!.rcmarktypeall;
  const news = own.filter(({ tableID }) => (copies.get(tableID)?.rcmarktypeall ?? list) !== list);
  const other = news.map(({ tableID }) => copies.get(tableID)!.rcmarktypeall).find(Boolean);
  if (other) return other;
  const hadList = news.some(({ edited }) => !/\*|rcmarktypeall/.test(edited));
  return hadList && ![...copies.values()].some(({ rcmarktypeall }) => rcmarktypeall) ? '' : undefined;
}

/** What was done here to the checks that the office has, whose list is `other`, by what this device knew of its lines. */
async function changesOf(run: Run, own: readonly Line[], other: string): Promise<CheckChanges> {
  const edits = await readEdits(run, 'Remcost', new Set(own.map(({ tableID }) => tableID)));
  const lines = own.map((line) => {
    const before = [...(edits.get(line.tableID) ?? [])].flatMap(([column, edit]) =>
      edit.known.length ? [[column, edit.known[0]]] : [],
    );
    return { own: line, known: { ...line, ...Object.fromEntries(before) } };
  });
  const told = lines.filter(({ own: { tableID } }) => edits.get(tableID)?.get('rcmarktypeall')?.known.length);
  // A job goes in parts: some of its lines may be under the new list already.
  const { known } = told.find((line) => line.known.rcmarktypeall === other) ?? told[0] ?? lines[0]!;
  return changesSince(namesIn(known.rcmarktypeall), namesIn(own[0]!.rcmarktypeall), lines);
}

const SURPLUS =
  'A job can have 10 checks, and a colleague has begun some as well. These are gone, with their ticks:\n\n%1';

/** For lines that have one list of checks here. */
async function mergeList(
  run: Run,
  own: readonly Line[],
  received: readonly Partial<Remcost>[],
  { notices }: Incoming,
): Promise<Statement[]> {
  const { rcmarktypeall: list, rpidnumber: job } = own[0]!;
  const copies = new Map(received.map((row) => [Number(row.tableID), row]));
  const other = otherList(own, copies);
  if (other === undefined) return [];
  const [ownNames, names] = [namesIn(list), namesIn(other)];
  const strangers = received.filter((row) => !row.tableID && other && row.rcmarktypeall === other);
  const pairs = [
    ...own.map((line) => ({ line, row: copies.get(line.tableID) })),
    ...strangers.map((row) => ({ line: undefined, row })),
  ];
  const lines = pairs.map(({ line, row }) => ({
    own: line,
    edited: new Set(line?.edited.split(',')),
    isTicked: !!line?.isTicked,
    // A column that does not come is as it was.
    theirs: row && arranged({ ...line, ...row }, names),
  }));
  const merged = mergeChecks([ownNames, names], await changesOf(run, own, other), lines);
  const surplus = surplusOf(merged, lines);
  const checks = merged.filter((check) => !surplus.includes(check));
  const params = surplus.map((check) => {
    const found = foundIn(check, lines).map(({ rcno, rcdesc }) => (Number(rcno) ? rcno : rcdesc));
    return [`${job}, ${check.name}`, found.join(', ')].filter(Boolean).join(': ');
  });
  if (surplus.length) notices.push({ title: 'Too Many Checks', text: SURPLUS, params: params.join('\n') });
  // The lines of which nothing else has changed follow with the next message.
  run.answer.isCut = true;
  return lines.flatMap((line, place) => {
    const { row } = pairs[place]!;
    // Where the office has said nothing of a line, its checks are not gone.
    return row || other ? write(line, row ?? {}, mergeMarks(line, checks)) : [];
  });
}

export async function mergedChecks(run: Run, incoming: Incoming): Promise<Statement[]> {
  const {
    set: { Remcost = [] },
    settled,
  } = incoming;
  const received = Remcost.filter(({ rcmarktypeall }) => typeof rcmarktypeall === 'string');
  if (!received.length) return [];
  const lines = await readLines(run, [...new Set(received.map(({ rpidnumber }) => rpidnumber))], settled);
  const lists = groupBy(lines, ({ rpidnumber, rcmarktypeall }) => `${rpidnumber}/${rcmarktypeall}`);
  const statements: Statement[] = [];
  for (const own of lists.values()) {
    const ofJob = received.filter(({ rpidnumber }) => rpidnumber === own[0]!.rpidnumber) as Partial<Remcost>[];
    if (own.some(({ edited }) => edited)) statements.push(...(await mergeList(run, own, ofJob, incoming)));
  }
  return statements;
}
