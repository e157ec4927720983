import type { SyncRequest, Updates } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import type { ChosenLocation } from '#core/toolkit/lookup/location';
import type { ShownObject } from '../records/objectMeasurements';
import { isSameCode } from '../records/objectRecords';
import { createMoveRequest } from '../records/objectRequests';
import { LOCATION_COLUMNS } from '../records/storedObjects';

type Answered = NonNullable<Updates['Code']>[number];

/** Where the listed objects are to go, and the words for it. Texts take the counts as %1 and %2, the name as %3. */
export interface MoveTarget {
  name: string;
  shownObjects: ShownObject[];
  header: string;
  question: string;
  status: string;
  total: string;
  report: string;
  /** What the office changes of the objects, and of their lines in the jobs. */
  changes: readonly string[];
  request(objects: readonly SyncObject[]): SyncRequest;
  /** A reply may hold an object for other reasons: one that it shows somewhere else was not moved. */
  isMoved(row: Answered): boolean;
}

export const TO_LOCATE_HEADER = 'Total Objects To Locate: %1';
const QUESTION = 'Are you sure you want to locate the objects to %3?';

export function locationTarget({ code, rows }: ChosenLocation): MoveTarget {
  const isThere = ({ clocation }: Answered) => clocation === undefined || isSameCode(clocation, code);
  const target = {
    name: code,
    changes: LOCATION_COLUMNS,
    request: (objects: readonly SyncObject[]) => createMoveRequest(objects, code, 'inventory'),
  };
  if (rows.length) {
    return {
      ...target,
      shownObjects: rows,
      isMoved: isThere,
      question: QUESTION,
      status: ' - Located',
      header: 'Total Objects To Add To Location:%1',
      total: '%1 Out Of %2 Located To %3',
      report: '%1 out of %2 located.',
    };
  }
  return {
    ...target,
    shownObjects: [{ ctype: 'Location', ccode: 'N/A', cdesc: 'Clear Location' }],
    isMoved: (row) => !row.clocation || isThere(row),
    question: 'Are you sure you want to clear out the location?',
    status: ' - Cleared.',
    header: 'Total Objects To Clear Location:%1',
    total: '%1 Out Of %2 cleared.',
    report: '%1 out of %2 cleared from location.',
  };
}

export function palletTarget(text: string): MoveTarget {
  const pallet = text || 'N/A';
  const isClearing = pallet === 'N/A';
  return {
    name: pallet,
    shownObjects: [{ ctype: 'Pallet', ccode: pallet, cdesc: isClearing ? 'Clear Pallet' : pallet }],
    header: TO_LOCATE_HEADER,
    question: QUESTION,
    status: isClearing ? ' - Removed From Pallet' : ' - Added To Pallet',
    total: '%1 Out Of %2 Added To Pallet %3',
    report: '%1 out of %2 added to Pallet.',
    changes: [],
    request: (objects) => ({ type: 'SetPallet', objects, pallet, objecttable: 'inventory', objecttype: 'object' }),
    isMoved: () => true,
  };
}

/** For each listed number, how many objects the office has moved: a client's reference may name several. */
export function countMoved(numbers: readonly string[], answered: readonly Answered[], target: MoveTarget): number[] {
  const counts = new Map<string, number>();
  for (const { cnumber, cshort } of answered.filter(target.isMoved)) {
    const names = new Set([cnumber, cshort].flatMap((name) => (name ? String(name).toUpperCase() : [])));
    for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  }
  return numbers.map((number) => counts.get(number.toUpperCase()) ?? 0);
}
