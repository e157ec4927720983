import type { Claimentity } from '#database/rows';
import { code } from '#records/codes/code';
import { checkNames, countVisits, isCounted, visitName } from '#records/items/checks/checkCounts';
import { remcost } from '#records/items/remcost';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { type Line, lineColumns } from './line';
import { scopeEntry, screen, uses } from './screen';
import { stampOf } from './visitStamp';

export interface Stock {
  lines: readonly Line[];
  /** Where each diary entry is a check: the state of each line at each entry. */
  visits: readonly Claimentity[];
  /** Where the warehouse has a work of art, by `placeKey`. */
  places: ReadonlyMap<string, string>;
}

export const placeKey = (type: string, id: string): string => `${type}/${id}`;

async function readLines(): Promise<{ names: string[]; lines: Line[] }> {
  const rp = current.removal.rnumber;
  if (!rp) return { names: [], lines: [] };
  const filter = {
    ...{ rp, estAct: 'A', reminvent: 'Y', type: 'Furniture,Object,Packing', diary: scopeEntry() },
    vSort: screen.isFineArt ? 'inid' : '',
  };
  const conditions = [
    { name: 'rcmarktypeall', op: 'neq' },
    { name: 'rcdesc', op: 'neq', val: 'Item Voided' },
  ] as const;
  const names = checkNames(await remcost.get({ ...filter, conditions }, { fields: ['rcmarktypeall'], limit: 1 }));
  const lines = await remcost.get(filter, { fields: lineColumns(names.length) });
  return { names, lines: screen.isFineArt ? lines : lines.filter(isCounted) };
}

async function readPlaces(lines: readonly Line[]): Promise<Stock['places']> {
  const ids = screen.isFineArt ? lines.flatMap(({ inid }) => inid || []) : [];
  if (!ids.length) return new Map();
  const codes = await code.get([
    { name: 'ctype', op: 'in', val: [...new Set(lines.map(({ rctype }) => rctype))] },
    { name: 'ccode', op: 'in', val: ids },
  ]);
  return new Map(codes.map(({ ctype, ccode, clocation }) => [placeKey(ctype, ccode), clocation]));
}

/** The rows that the current entry lacks, and a state for those that have none. */
function unbegun(lines: readonly Line[], rows: readonly Claimentity[]) {
  const [ddid, { ddtype }] = [scopeEntry(), current.diary];
  const checks = new Map(countVisits(rows).map((check) => [check.checkDiary, check]));
  const known = new Set(rows.map(({ clcustid }) => clcustid));
  const stamp = stampOf('N', checks.get(ddid) ?? { checkType: visitName(ddtype, ddid) });
  const added = (ddid ? lines : [])
    .filter(({ riid }) => !known.has(riid))
    .map(({ riid, inid }) => ({
      ...{ clcustid: riid, clclaimid: inid, clcredid: ddid, clcompositeid: riid + ddid, cltype: ddtype },
      ...{ rpidnumber: current.removal.rnumber, ...stamp },
    }));
  const blank = rows.filter(({ clcheckedoff }) => !clcheckedoff);
  return [...added, ...blank.map(({ tableID, clcredid }) => ({ tableID, ...stampOf('N', checks.get(clcredid)) }))];
}

/** A row is tied to the office's id of its line: a line that the office has not seen yet can have none. */
async function readVisits(all: readonly Line[], isWanted: () => boolean): Promise<Claimentity[]> {
  const lines = all.filter((line) => Number(line.riid) !== 0 && isCounted(line));
  if (!uses.visits() || !lines.length) return [];
  const filter = { custid: lines.map(({ riid }) => riid).join(','), credid: scopeEntry() };
  const rows = await claimentity.get(filter);
  const news = isWanted() ? unbegun(lines, rows) : [];
  if (!news.length) return rows;
  await claimentity.save(news);
  return claimentity.get(filter);
}

/** All that there is to check off, whatever the user has chosen to see of it. */
export async function readStock(isWanted: () => boolean): Promise<Stock & { names: string[] }> {
  const { names, lines } = await readLines();
  return { names, lines, places: await readPlaces(lines), visits: await readVisits(lines, isWanted) };
}
