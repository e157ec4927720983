import type { SyncRequest, Updates } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import type { ChosenLocation } from '#core/toolkit/lookup/location';
import type { ShownObject } from '../records/objectMeasurements';
import { isSameCode } from '../records/objectRecords';
import { createMoveRequest } from '../records/objectRequests';
import { LOCATION_COLUMNS } from '../records/storedObjects';

type ReceivedObject = NonNullable<Updates['Code']>[number];

export interface MoveTarget {
  name: string;
  shownObjects: ShownObject[];
  /** %1 is how many numbers were scanned. */
  header: string;
  /** %3 is the name of the target. */
  question: string;
  status: string;
  /** %1 is how many of these numbers were moved, %2 how many were scanned, and %3 the name of the target. */
  total: string;
  /** %1 is how many objects were moved, of which several can share a number, and %2 how many numbers were scanned. */
  report: string;
  /** The server changes these columns in the objects, and in the items of jobs for them. */
  changedColumns: readonly string[];
  createSyncRequest(objects: readonly SyncObject[]): SyncRequest;
  /** Whether a received object counts as moved. The server may also send objects for other reasons. */
  isMoved(object: ReceivedObject): boolean;
}

export const TO_LOCATE_HEADER = 'Total Objects To Locate: %1';
const MOVE_QUESTION = 'Are you sure you want to locate the objects to %3?';

export function locationTarget({ code, rows }: ChosenLocation): MoveTarget {
  const isAtLocation = ({ clocation }: ReceivedObject) => clocation === undefined || isSameCode(clocation, code);
  const target = {
    name: code,
    changedColumns: LOCATION_COLUMNS,
    createSyncRequest: (objects: readonly SyncObject[]) => createMoveRequest(objects, code, 'inventory'),
  };
  const isLocationSelected = rows.length > 0;
  if (isLocationSelected) {
    return {
      ...target,
      shownObjects: rows,
      isMoved: isAtLocation,
      question: MOVE_QUESTION,
      status: ' - Located',
      header: 'Total Objects To Add To Location:%1',
      total: '%1 Out Of %2 Located To %3',
      report: '%1 out of %2 located.',
    };
  }
  return {
    ...target,
    shownObjects: [{ ctype: 'Location', ccode: 'N/A', cdesc: 'Clear Location' }],
    isMoved: (object) => !object.clocation || isAtLocation(object),
    question: 'Are you sure you want to clear out the location?',
    status: ' - Cleared.',
    header: 'Total Objects To Clear Location:%1',
    total: '%1 Out Of %2 cleared.',
    report: '%1 out of %2 cleared from location.',
  };
}

export function palletTarget(palletName: string): MoveTarget {
  const pallet = palletName || 'N/A';
  const isClearing = pallet === 'N/A';
  return {
    name: pallet,
    shownObjects: [{ ctype: 'Pallet', ccode: pallet, cdesc: isClearing ? 'Clear Pallet' : pallet }],
    header: TO_LOCATE_HEADER,
    question: MOVE_QUESTION,
    status: isClearing ? ' - Removed From Pallet' : ' - Added To Pallet',
    total: '%1 Out Of %2 Added To Pallet %3',
    report: '%1 out of %2 added to Pallet.',
    changedColumns: [],
    createSyncRequest: (objects) => ({
      type: 'SetPallet',
      objects,
      pallet,
      objecttable: 'inventory',
      objecttype: 'object',
    }),
    isMoved: () => true,
  };
}

/** Returns the number of moved objects for each scanned number, because several can share a client's reference. */
export function countMoved(
  numbers: readonly string[],
  receivedObjects: readonly ReceivedObject[],
  target: MoveTarget,
): number[] {
  const countsByNumber = new Map<string, number>();
  for (const { cnumber, cshort: clientReference } of receivedObjects.filter(target.isMoved)) {
    const identifiers = [cnumber, clientReference].flatMap((identifier) =>
      identifier ? String(identifier).toUpperCase() : [],
    );
    for (const identifier of new Set(identifiers))
      countsByNumber.set(identifier, (countsByNumber.get(identifier) ?? 0) + 1);
  }
  return numbers.map((number) => countsByNumber.get(number.toUpperCase()) ?? 0);
}
