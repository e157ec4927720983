import { batch } from '@preact/signals-core';
import type { Claimentity } from '#database/rows';
import { type CheckOffRequest, locationWhenNoneNamed } from '#records/items/checks/checkOff';
import { previousLocations } from '#records/items/checks/previousLocations';
import { problemsOfItem, problemTypes } from '#records/items/checks/problemTypes';
import { claimentity } from '#records/jobs/claimentity';
import { events } from '#session/events';
import { activeEntryCheck, checkOffData, checkResultOf, entryTicksOf } from '../state/checkResults';
import type { CheckOffLine } from '../state/line';
import { replaceLines, saveOrUndo } from '../state/lines';
import { tickValues } from '../state/reading';
import { activeEntryId, currentEntryId } from '../state/screen';

/* Checking off where each diary entry is a check of its own. */

function replace(old: readonly Claimentity[], fresh: readonly Claimentity[], lines: readonly CheckOffLine[]): void {
  const rows = new Map(old.map((row, place) => [row, fresh[place]]));
  batch(() => {
    checkOffData.entryTicks = checkOffData.entryTicks.map((row) => rows.get(row) ?? row);
    replaceLines(checkOffData.lines.filter((line) => lines.some(({ tableID }) => tableID === line.tableID)));
  });
}

/** `following` are lines with what changes in them by it. */
function change(
  lines: readonly CheckOffLine[],
  cells: Partial<Claimentity>,
  following: readonly (readonly [CheckOffLine, Partial<CheckOffLine>])[] = [],
): Promise<boolean> {
  const rows = lines.flatMap(entryTicksOf);
  const pieces = following.map(([{ tableID }, piece]) => ({ tableID, ...piece }));
  const { marked, saved } = claimentity.saveState(rows, cells, { Remcost: pieces });
  replace(rows, marked, lines);
  replaceLines(following.map(([line, piece]) => ({ ...line, ...piece })));
  return saveOrUndo(saved, () => replace(marked, rows, lines));
}

/** Why the line has no state to change; nothing when it has one. */
function whyNoState(line: CheckOffLine): string | undefined {
  if (!activeEntryId()) return 'Please Choose a Check';
  if (checkResultOf.value(line)) return undefined;
  return Number(line.riid) === 0
    ? 'The office does not know this item yet. Please sync, then check it off.'
    : 'This item does not belong to this check.';
}

export function reasonNotToTick(line: CheckOffLine): string | undefined {
  const trouble = problemTypes.find(({ letter }) => letter === checkResultOf.value(line));
  return trouble ? `Item is marked as ${trouble.name}. Please mark item ${trouble.remedy} first.` : whyNoState(line);
}

export function showNoticeIfAny(text?: string): boolean {
  if (text) events.emit('notice', { title: '', text });
  return !!text;
}

/** Where the last of the other visits has found it. */
const placeAtOthers = ({ riid }: CheckOffLine): string | undefined =>
  checkOffData.entryTicks
    .filter((row) => row.clcustid === riid && row.clcredid !== activeEntryId() && row.clcheckedoff === 'Y')
    .toSorted((one, other) => Number(one.clcredid) - Number(other.clcredid))
    .findLast((row) => row.clchecklocation)?.clchecklocation;

/**
 * Where a piece goes with its tick. Taken back, it is where it was before; brought elsewhere since, it stays there, and so
 * it does where nobody here knows the place before.
 */
function placeOf(line: CheckOffLine, checks: boolean, location?: string): string {
  if (checks) return location ?? line.rclocation;
  const [row] = entryTicksOf(line);
  if (line.rclocation !== row?.clchecklocation) return line.rclocation;
  return previousLocations.get(line, activeEntryId()) ?? placeAtOthers(line) ?? line.rclocation;
}

/** Checks lines off, or takes that back. Answers whether it was stored, with where that puts them. */
export async function tickAtEntry(lines: readonly CheckOffLine[], checks: boolean): Promise<boolean> {
  const [stamp, entry] = [tickValues(checks ? 'Y' : 'N', activeEntryCheck.value), activeEntryId()];
  const isCurrent = entry === currentEntryId();
  const location = stamp.clchecklocation || locationWhenNoneNamed(stamp.clcheckname, isCurrent);
  const following = lines.flatMap((line): [CheckOffLine, Partial<CheckOffLine>][] => {
    const rclocation = placeOf(line, checks, location);
    const piece = {
      ...(rclocation !== line.rclocation && { rclocation }),
      // An earlier visit may have missed it.
      ...(checks && isCurrent && Object.fromEntries(problemsOfItem(line).map(({ column }) => [column, 'N']))),
    };
    return Object.keys(piece).length ? [[line, piece]] : [];
  });
  if (checks) previousLocations.keep(lines, entry);
  const isStored = await change(lines, stamp, following);
  if (isStored && following.length && !checks) previousLocations.forget(lines, entry);
  return isStored;
}

/** A piece that is found again still has to be checked off. */
export async function updateSingleStatus(request: CheckOffRequest): Promise<void> {
  const line = checkOffData.lines.find(({ tableID }) => tableID === Number(request.id));
  if (!line || showNoticeIfAny(whyNoState(line))) return;
  const isCleared = problemTypes.some(({ flag }) => request[flag] === 'N');
  const clcheckedoff = isCleared ? 'N' : problemTypes.find(({ flag }) => request[flag] === 'Y')?.letter;
  if (clcheckedoff) await change([line], { clcheckedoff });
}
