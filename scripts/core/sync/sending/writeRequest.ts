import { wrapInEnvelope } from '#database/map/syncRequest';
import type { Change } from '#database/writing/loggedChange';
import { wrapXml, writeElements } from '#libs/xml';
import { type SyncRun, throwIfCancelled } from '../run/run';
import { deviceDetails, userInit } from '../wire/header';
import type { RequestEntry } from '../wire/request';
import { serializeRecords } from './records';
import { createRequestEntries } from './requestEntries';

const yesOrNo = (flag?: boolean): string => (flag ? 'Yes' : 'No');

/** Creates the header of a request: who sends it from which device, and what the office is asked for (`Jobs`). */
function createHeader({ user, syncID, request }: SyncRun, changeCount: number, requested: readonly RequestEntry[]) {
  const { version, platform, connectType } = deviceDetails();
  return {
    User: user.payid,
    userInit: userInit(user.ccode),
    syncID,
    userDriven: yesOrNo(request.userDriven),
    sendOnly: request.sendOnly || 'No',
    refreshCharges: yesOrNo(request.refreshCharges),
    version,
    platform,
    connectType,
    size: changeCount,
    Jobs: requested,
    Geo: '',
    Vehicle: '',
  };
}

/** Stands in the text of the request where the records belong. This character can't be part of any sent text. */
const RECORDS_PLACEHOLDER = '\0';

/**
 * Writes the XML of a request with these changes. `requestEntries` are what the office is asked for. If they aren't
 * given, they are created for the run and its changes.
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
  const [textBefore = '', textAfter = ''] = xml.split(RECORDS_PLACEHOLDER);
  return { body: new Blob([textBefore, ...records.blobs, textAfter]), entriesInRequest };
}
