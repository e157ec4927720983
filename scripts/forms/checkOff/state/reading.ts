import { comparatorFor, type SortKey } from '#core/view/lists/sorting';
import type { Claimentity } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import {
  type CheckSummary,
  entryCheckName,
  isCheckable,
  namesOfChecks,
  summarizeEntryChecks,
} from '#records/items/checks/checkCounts';
import { isAtEntry } from '#records/items/entriesOfLine';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { createLabelLookup } from '#records/items/labels';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { type CheckOffLine, checkOffColumns } from './line';
import { checkOffSettings, checkOffState, currentEntryId, scopeEntryId } from './screen';

export interface CheckOffData {
  lines: readonly CheckOffLine[];
  /** What stands on the tile of a line. No mark changes it. */
  labelOf(line: CheckOffLine): string;
  /** Where each diary entry is a check: the state of each line at each entry. */
  entryTicks: readonly Claimentity[];
  /** Where the warehouse has a work of art, by `placeKey`. */
  artworkLocations: ReadonlyMap<string, string>;
}

/** The order of the tiles, and that in which the counts read the lines. */
export const tileOrder: readonly SortKey<CheckOffLine>[] = [
  { by: ({ inid, rcno }) => Number.parseInt(checkOffState.isFineArt ? inid : rcno, 10), as: 'number' },
  { by: 'tableID', as: 'number' },
];

export const artworkKey = (type: string, id: string): string => `${type}/${id}`;

async function readLines(): Promise<{ names: string[]; lines: CheckOffLine[] }> {
  const rp = current.removal.rnumber;
  if (!rp) return { names: [], lines: [] };
  const filter = {
    rp,
    estAct: 'A',
    reminvent: 'Y',
    type: ITEM_TYPES,
  };
  const conditions = [
    { name: 'rcmarktypeall', op: 'neq' },
    { name: 'rcdesc', op: 'neq', val: VOIDED },
  ] as const;
  const first = await remcost.get({ ...filter, conditions }, { fields: ['tableID', 'rcmarktypeall'], limit: 1 });
  const names = namesOfChecks(first);
  // Sorted here: for that, the database would read each line twice.
  const unsorted = { ...filter, noSort: true };
  const [visit, all] = [scopeEntryId(), await remcost.get(unsorted, { fields: checkOffColumns(names.length) })];
  const lines = all.filter((line) => !visit || isAtEntry(line, visit)).sort(comparatorFor(tileOrder));
  return { names, lines: checkOffState.isFineArt ? lines : lines.filter(isCheckable) };
}

async function readPlaces(lines: readonly CheckOffLine[]): Promise<CheckOffData['artworkLocations']> {
  const ids = checkOffState.isFineArt ? lines.flatMap(({ inid }) => inid || []) : [];
  if (!ids.length) return new Map();
  const codes = await code.get([
    { name: 'ctype', op: 'in', val: [...new Set(lines.map(({ rctype }) => rctype))] },
    { name: 'ccode', op: 'in', val: ids },
  ]);
  return new Map(codes.map(({ ctype, ccode, clocation }) => [artworkKey(ctype, ccode), clocation]));
}

/** A state at a diary entry's check, with who, when and where. */
export const tickValues = (clcheckedoff: string, check: Partial<CheckSummary> = {}) => ({
  clcheckedoff,
  clchecklocation: check.checkLocation ?? '',
  cldate: current.diary.dddate || dates.toDefault(),
  clddtime: current.diary.ddtime || dates.toLongTime(),
  clcheckby: check.checkBy || current.user.ccode,
  clcheckname: check.checkType ?? '',
});

/** The rows that a check lacks: the current entry's, and those of which a colleague has sent only his marks. */
function unbegun(lines: readonly CheckOffLine[], rows: readonly Claimentity[]): Partial<Claimentity>[] {
  const [ddid, { ddtype }] = [currentEntryId(), current.diary];
  const checks: Partial<CheckSummary>[] = summarizeEntryChecks(rows);
  if (ddid && !checks.some(({ checkDiary }) => checkDiary === ddid))
    checks.push({ checkDiary: ddid, checkDiaryType: ddtype, checkType: entryCheckName(ddtype, ddid) });
  const known = new Set(rows.map(({ clcustid, clcredid }) => `${clcustid}/${clcredid}`));
  return checks.flatMap((check) => {
    const { checkDiary: clcredid = '', checkDiaryType: cltype, checkDate: cldate, checkTime: clddtime } = check;
    const shared = {
      ...tickValues('N', check),
      ...(clcredid !== ddid && { cldate, clddtime }),
      clcredid,
      cltype,
      rpidnumber: current.removal.rnumber,
    };
    return lines
      .filter((line) => !known.has(`${line.riid}/${clcredid}`) && isAtEntry(line, clcredid))
      .map(({ riid, inid }) => ({ ...shared, clcustid: riid, clclaimid: inid, clcompositeid: riid + clcredid }));
  });
}

/** A row is tied to the office's id of its line: a line that the office has not seen yet can have none. */
async function readVisits(all: readonly CheckOffLine[], isWanted: () => boolean): Promise<Claimentity[]> {
  const lines = all.filter((line) => Number(line.riid) !== 0 && isCheckable(line));
  if (!checkOffSettings.isPerEntry() || !lines.length) return [];
  const filter = { custid: lines.map(({ riid }) => riid).join(','), ...omitBlank({ credid: scopeEntryId() }) };
  const rows = await claimentity.get(filter);
  const missing = isWanted() ? unbegun(lines, rows) : [];
  if (!missing.length) return rows;
  await claimentity.saveUnchecked(missing);
  return claimentity.get(filter);
}

/** All that there is to check off, whatever the user has chosen to see of it. */
export async function readCheckOffData(isWanted: () => boolean): Promise<CheckOffData & { names: string[] }> {
  const { names, lines } = await readLines();
  return {
    names,
    lines,
    labelOf: createLabelLookup(lines),
    artworkLocations: await readPlaces(lines),
    entryTicks: await readVisits(lines, isWanted),
  };
}
