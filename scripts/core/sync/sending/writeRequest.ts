import { wrapInEnvelope } from '#database/map/syncRequest';
import type { Change } from '#database/writing/loggedChange';
import { wrapXml, writeElements } from '#libs/xml';
import { type SyncRun, throwIfCancelled } from '../run/run';
import { deviceDetails, userInit } from '../wire/header';
import type { RequestEntry } from '../wire/request';
import { writeRecords } from './records';
import { createRequestEntries } from './requestEntries';

const yesOrNo = (flag?: boolean): string => (flag ? 'Yes' : 'No');

function header({ user, syncID, request }: SyncRun, size: number, jobs: readonly RequestEntry[]) {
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
    size,
    Jobs: jobs,
    Geo: '',
    Vehicle: '',
  };
}

/** Where the rows go into the message; no text that is sent can hold it. */
const PLACE = '\0';

/** The message with these changes, and what it asks the office for: `asking`, or else what the run and its changes call for. */
export async function writeRequest(
  run: SyncRun,
  rows: readonly Change[],
  asking?: readonly RequestEntry[],
): Promise<{ body: Blob; requested: readonly RequestEntry[] }> {
  const records = await writeRecords(run, rows);
  const requested = asking ?? (await createRequestEntries(run, rows, records.jobs));
  throwIfCancelled(run);
  const around = wrapInEnvelope(writeElements(header(run, rows.length, requested)) + wrapXml('Records', PLACE));
  const [before = '', after = ''] = around.split(PLACE);
  return { body: new Blob([before, ...records.blobs, after]), requested };
}
