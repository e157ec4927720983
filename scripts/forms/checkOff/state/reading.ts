import { comparatorFor, type SortKey } from '#core/view/lists/sorting';
import type { Claimentity } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { isListedAtAppointment } from '#records/items/appointmentsOfLine';
import {
  appointmentCheckName,
  type CheckSummary,
  isCheckable,
  namesOfChecks,
  summarizeAppointmentChecks,
} from '#records/items/checks/checkCounts';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { createLabelLookup } from '#records/items/labels';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { type CheckOffLine, checkOffColumns } from './line';
import { checkOffSettings, checkOffState, currentDiaryEntryId, shownDiaryEntryId } from './screen';

export interface CheckOffData {
  lines: readonly CheckOffLine[];
  /** Returns the number or barcode that is printed on the tile of a line. Ticks don't change it. */
  labelOf(line: CheckOffLine): string;
  /** The result of each line at each diary entry, if each diary entry is a check of its own. */
  diaryEntryTicks: readonly Claimentity[];
  /** The locations of the works of art according to the warehouse. The keys are made by `artworkKey`. */
  artworkLocations: ReadonlyMap<string, string>;
}

/** The order of the tiles. The counts read the lines in the same order. */
export const tileOrder: readonly SortKey<CheckOffLine>[] = [
  { by: ({ inid, rcno }) => Number.parseInt(checkOffState.isFineArt ? inid : rcno, 10), as: 'number' },
  { by: 'tableID', as: 'number' },
];

export const artworkKey = (type: string, id: string): string => `${type}/${id}`;

/**
 * Reads the packed inventory of the current job, and the names of its checks. If the page was opened for a diary entry,
 * only the lines of that entry are returned.
 */
async function readLines(): Promise<{ names: string[]; lines: CheckOffLine[] }> {
  const rp = current.removal.rnumber;
  if (!rp) return { names: [], lines: [] };
  // "A" stands for what was really packed. Estimates are left out.
  const filter = {
    rp,
    estAct: 'A',
    reminvent: 'Y',
    type: ITEM_TYPES,
  };
  // Any line that has the names of the checks is enough, because it has all of them.
  const conditions = [
    { name: 'rcmarktypeall', op: 'neq' },
    { name: 'rcdesc', op: 'neq', val: VOIDED },
  ] as const;
  const lineWithNames = await remcost.get(
    { ...filter, conditions },
    { fields: ['tableID', 'rcmarktypeall'], limit: 1 },
  );
  const names = namesOfChecks(lineWithNames);
  const entryId = shownDiaryEntryId();
  // The lines are sorted here, because the database would have to read each line twice for that.
  const allLines = await remcost.get({ ...filter, noSort: true }, { fields: checkOffColumns(names.length) });
  const lines = allLines
    .filter((line) => !entryId || isListedAtAppointment(line, entryId))
    .sort(comparatorFor(tileOrder));
  return { names, lines: checkOffState.isFineArt ? lines : lines.filter(isCheckable) };
}

/** Reads where the warehouse has the works of art. Other jobs have none. */
async function readArtworkLocations(lines: readonly CheckOffLine[]): Promise<CheckOffData['artworkLocations']> {
  const artworkIds = checkOffState.isFineArt ? lines.flatMap(({ inid }) => inid || []) : [];
  if (!artworkIds.length) return new Map();
  const artworks = await code.get([
    { name: 'ctype', op: 'in', val: [...new Set(lines.map(({ rctype }) => rctype))] },
    { name: 'ccode', op: 'in', val: artworkIds },
  ]);
  return new Map(artworks.map(({ ctype, ccode, clocation }) => [artworkKey(ctype, ccode), clocation]));
}

/**
 * Returns the columns of a tick that say what was found at a diary entry, and who checked it, when and where. `result`
 * is "Y" for a found item, "N" for an open one, or the letter of a problem.
 */
export const tickValues = (result: string, check: Partial<CheckSummary> = {}) => ({
  clcheckedoff: result,
  clchecklocation: check.checkLocation ?? '',
  cldate: current.diary.dddate || dates.toDefault(),
  clddtime: current.diary.ddtime || dates.toLongTime(),
  clcheckby: check.checkBy || current.user.ccode,
  clcheckname: check.checkType ?? '',
});

/**
 * Returns new rows with the result "N" for lines that have no row yet at a diary entry to which they belong. This
 * happens at the current entry when its check begins. It also happens at the entry of a colleague, because their device
 * sends only the rows of the items that they have ticked.
 */
function createMissingTicks(
  lines: readonly CheckOffLine[],
  existingTicks: readonly Claimentity[],
): Partial<Claimentity>[] {
  const currentId = currentDiaryEntryId();
  const { ddtype: currentType } = current.diary;
  const checks: Partial<CheckSummary>[] = summarizeAppointmentChecks(existingTicks);
  if (currentId && !checks.some(({ checkDiary }) => checkDiary === currentId))
    checks.push({
      checkDiary: currentId,
      checkDiaryType: currentType,
      checkType: appointmentCheckName(currentType, currentId),
    });
  const existingKeys = new Set(existingTicks.map(({ clcustid: lineId, clcredid: entryId }) => `${lineId}/${entryId}`));
  return checks.flatMap((check) => {
    const { checkDiary: entryId = '', checkDiaryType: cltype, checkDate: cldate, checkTime: clddtime } = check;
    const sharedValues = {
      ...tickValues('N', check),
      ...(entryId !== currentId && { cldate, clddtime }),
      clcredid: entryId,
      cltype,
      rpidnumber: current.removal.rnumber,
    };
    return lines
      .filter((line) => !existingKeys.has(`${line.riid}/${entryId}`) && isListedAtAppointment(line, entryId))
      .map(({ riid, inid }) => ({ ...sharedValues, clcustid: riid, clclaimid: inid, clcompositeid: riid + entryId }));
  });
}

/**
 * Reads the result of each line at each diary entry, if each diary entry is a check of its own. Missing rows are added
 * first. Lines that the office doesn't know yet are left out, because a result refers to the office's id of its line
 * (`riid`).
 */
async function readEntryTicks(allLines: readonly CheckOffLine[], isStillOpen: () => boolean): Promise<Claimentity[]> {
  const lines = allLines.filter((line) => Number(line.riid) !== 0 && isCheckable(line));
  if (!checkOffSettings.hasCheckPerDiaryEntry() || !lines.length) return [];
  const filter = { custid: lines.map(({ riid }) => riid).join(','), ...omitBlank({ credid: shownDiaryEntryId() }) };
  const existingTicks = await claimentity.get(filter);
  const missingTicks = isStillOpen() ? createMissingTicks(lines, existingTicks) : [];
  if (!missingTicks.length) return existingTicks;
  await claimentity.saveUnchecked(missingTicks);
  return claimentity.get(filter);
}

/**
 * Reads everything that the check-off page can show, whatever the user has filtered. `isStillOpen` tells whether the
 * page is still open: if not, nothing is written.
 */
export async function readCheckOffData(isStillOpen: () => boolean): Promise<CheckOffData & { names: string[] }> {
  const { names, lines } = await readLines();
  return {
    names,
    lines,
    labelOf: createLabelLookup(lines),
    artworkLocations: await readArtworkLocations(lines),
    diaryEntryTicks: await readEntryTicks(lines, isStillOpen),
  };
}
