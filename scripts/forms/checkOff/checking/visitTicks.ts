import { batch } from '@preact/signals-core';
import type { Claimentity } from '#database/rows';
import { type MarkRequest, unnamedPlace } from '#records/items/checks/checkMarks';
import { placesBefore } from '#records/items/checks/placesBefore';
import { troubles, troublesOf } from '#records/items/checks/troubles';
import { claimentity } from '#records/jobs/claimentity';
import { events } from '#session/events';
import type { Line } from '../state/line';
import { put, storing } from '../state/lines';
import { letterOf, stock, visitCheck, visitRows } from '../state/marks';
import { stampOf } from '../state/reading';
import { checkEntry, currentEntry } from '../state/screen';

/* Checking off where each diary entry is a check of its own. */

function replace(old: readonly Claimentity[], fresh: readonly Claimentity[], lines: readonly Line[]): void {
  const rows = new Map(old.map((row, place) => [row, fresh[place]]));
  batch(() => {
    stock.visits = stock.visits.map((row) => rows.get(row) ?? row);
    put(stock.lines.filter((line) => lines.some(({ tableID }) => tableID === line.tableID)));
  });
}

/** `following` are lines with what changes in them by it. */
function change(
  lines: readonly Line[],
  cells: Partial<Claimentity>,
  following: readonly (readonly [Line, Partial<Line>])[] = [],
): Promise<boolean> {
  const rows = lines.flatMap(visitRows);
  const pieces = following.map(([{ tableID }, piece]) => ({ tableID, ...piece }));
  const { marked, saved } = claimentity.mark(rows, cells, { Remcost: pieces });
  replace(rows, marked, lines);
  put(following.map(([line, piece]) => ({ ...line, ...piece })));
  return storing(saved, () => replace(marked, rows, lines));
}

/** Why the line has no state to change; nothing when it has one. */
function whyNoState(line: Line): string | undefined {
  if (!checkEntry()) return 'Please Choose a Check';
  if (letterOf.value(line)) return undefined;
  return Number(line.riid) === 0
    ? 'The office does not know this item yet. Please sync, then check it off.'
    : 'This item does not belong to this check.';
}

export function whyNoTap(line: Line): string | undefined {
  const trouble = troubles.find(({ letter }) => letter === letterOf.value(line));
  return trouble ? `Item is marked as ${trouble.name}. Please mark item ${trouble.remedy} first.` : whyNoState(line);
}

export function refuse(text?: string): boolean {
  if (text) events.emit('notice', { title: '', text });
  return !!text;
}

/** Where the last of the other visits has found it. */
const placeAtOthers = ({ riid }: Line): string | undefined =>
  stock.visits
    .filter((row) => row.clcustid === riid && row.clcredid !== checkEntry() && row.clcheckedoff === 'Y')
    .toSorted((one, other) => Number(one.clcredid) - Number(other.clcredid))
    .findLast((row) => row.clchecklocation)?.clchecklocation;

/**
 * Where a piece goes with its tick. Taken back, it is where it was before; brought elsewhere since, it stays there, and so
 * it does where nobody here knows the place before.
 */
function placeOf(line: Line, checks: boolean, location?: string): string {
  if (checks) return location ?? line.rclocation;
  const [row] = visitRows(line);
  if (line.rclocation !== row?.clchecklocation) return line.rclocation;
  return placesBefore.get(line, checkEntry()) ?? placeAtOthers(line) ?? line.rclocation;
}

/** Checks lines off, or takes that back. Answers whether it was stored, with where that puts them. */
export async function tickAtVisit(lines: readonly Line[], checks: boolean): Promise<boolean> {
  const [stamp, entry] = [stampOf(checks ? 'Y' : 'N', visitCheck.value), checkEntry()];
  const isCurrent = entry === currentEntry();
  const location = stamp.clchecklocation || unnamedPlace(stamp.clcheckname, isCurrent);
  const following = lines.flatMap((line): [Line, Partial<Line>][] => {
    const rclocation = placeOf(line, checks, location);
    const piece = {
      ...(rclocation !== line.rclocation && { rclocation }),
      // An earlier visit may have missed it.
      ...(checks && isCurrent && Object.fromEntries(troublesOf(line).map(({ column }) => [column, 'N']))),
    };
    return Object.keys(piece).length ? [[line, piece]] : [];
  });
  if (checks) placesBefore.keep(lines, entry);
  const isStored = await change(lines, stamp, following);
  if (isStored && following.length && !checks) placesBefore.forget(lines, entry);
  return isStored;
}

/** A piece that is found again still has to be checked off. */
export async function updateSingleStatus(request: MarkRequest): Promise<void> {
  const line = stock.lines.find(({ tableID }) => tableID === Number(request.id));
  if (!line || refuse(whyNoState(line))) return;
  const isCleared = troubles.some(({ flag }) => request[flag] === 'N');
  const clcheckedoff = isCleared ? 'N' : troubles.find(({ flag }) => request[flag] === 'Y')?.letter;
  if (clcheckedoff) await change([line], { clcheckedoff });
}
