import { wrapInEnvelope } from '#database/map/syncRequest';
import type { Change } from '#database/writing/loggedChange';
import { wrapXml, writeElements } from '#libs/xml';
import { type SyncRun, throwIfCancelled } from '../run/run';
import { deviceDetails, userInit } from '../wire/header';
import type { RequestedOperation } from '../wire/request';
import { createRequestedOperations } from './requestedOperations';
import { serializeChangedRows } from './rowsToSend';

const yesOrNo = (flag?: boolean): string => (flag ? 'Yes' : 'No');

/** The server defines the names of the fields. */
function createHeader(
  { user, syncID, request }: SyncRun,
  changeCount: number,
  operations: readonly RequestedOperation[],
) {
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
    Jobs: operations,
    Geo: '',
    Vehicle: '',
  };
}

/** This character can't be part of any sent text. */
const ROWS_PLACEHOLDER = '\0';

export async function serializeRequest(
  run: SyncRun,
  changes: readonly Change[],
  operations?: readonly RequestedOperation[],
): Promise<{ body: Blob; requestedOperations: readonly RequestedOperation[] }> {
  const rows = await serializeChangedRows(run, changes);
  const requestedOperations = operations ?? (await createRequestedOperations(run, changes, rows.jobNumbers));
  throwIfCancelled(run);
  const header = writeElements(createHeader(run, changes.length, requestedOperations));
  const xml = wrapInEnvelope(header + wrapXml('Records', ROWS_PLACEHOLDER));
  // The rows are already written as blobs, so they are inserted without joining all texts in memory.
  const [textBefore = '', textAfter = ''] = xml.split(ROWS_PLACEHOLDER);
  return { body: new Blob([textBefore, ...rows.blobs, textAfter]), requestedOperations };
}
