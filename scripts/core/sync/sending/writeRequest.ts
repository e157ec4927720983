import { wrapInEnvelope } from '#database/map/syncRequest';
import type { Change } from '#database/writing/loggedChange';
import { wrapXml, writeElements } from '#libs/xml';
import { type SyncRun, throwIfCancelled } from '../run/run';
import { deviceDetails, userInit } from '../wire/header';
import type { RequestEntry } from '../wire/request';
import { createRequestEntries } from './requestEntries';
import { serializeRecords } from './rowsToSend';

const yesOrNo = (flag?: boolean): string => (flag ? 'Yes' : 'No');

/**
 * Creates the header of a request, which tells the server who sends the request from which device, and what it asks
 * for. The names of the fields are the server's.
 */
function createHeader(
  { user, syncID, request }: SyncRun,
  changeCount: number,
  requestEntries: readonly RequestEntry[],
) {
  const { version, platform, connectType } = deviceDetails();
  return {
    User: user.payid,
    userInit: userInit(user.ccode), // the initials of the user
    syncID,
    userDriven: yesOrNo(request.userDriven),
    sendOnly: request.sendOnly || 'No',
    refreshCharges: yesOrNo(request.refreshCharges),
    version,
    platform,
    connectType,
    size: changeCount,
    Jobs: requestEntries,
    Geo: '',
    Vehicle: '',
  };
}

/** Marks the position of the records in the text of a request. This character can't be part of any sent text. */
const RECORDS_PLACEHOLDER = '\0';

/**
 * Writes the XML of a request that uploads these changes. `requestEntries` name the data that the server should return.
 * If they aren't given, they are created for the sync run and its changes.
 */
export async function serializeRequest(
  run: SyncRun,
  changes: readonly Change[],
  requestEntries?: readonly RequestEntry[],
): Promise<{ body: Blob; entriesInRequest: readonly RequestEntry[] }> {
  const records = await serializeRecords(run, changes);
  const entriesInRequest = requestEntries ?? (await createRequestEntries(run, changes, records.jobs));
  throwIfCancelled(run);
  const header = writeElements(createHeader(run, changes.length, entriesInRequest));
  const xml = wrapInEnvelope(header + wrapXml('Records', RECORDS_PLACEHOLDER));
  // The records are already written as blobs, so they are inserted without joining all texts in memory.
  const [textBefore = '', textAfter = ''] = xml.split(RECORDS_PLACEHOLDER);
  return { body: new Blob([textBefore, ...records.blobs, textAfter]), entriesInRequest };
}
