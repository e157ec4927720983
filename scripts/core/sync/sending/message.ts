import { inEnvelope } from '#database/map/syncMessage';
import { wrapXml, writeMembers } from '#libs/xml';
import { check, type Run } from '../run/run';
import { deviceDetails, userInit } from '../wire/header';
import type { JobsEntry } from '../wire/request';
import type { ChangeRow } from './changes';
import { jobsList } from './jobsList';
import { writeRecords } from './records';

const yesOrNo = (flag?: boolean): string => (flag ? 'Yes' : 'No');

function header({ user, syncID, request }: Run, size: number, jobs: readonly JobsEntry[]) {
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
export async function writeMessage(
  run: Run,
  rows: readonly ChangeRow[],
  asking?: readonly JobsEntry[],
): Promise<{ body: Blob; asked: readonly JobsEntry[] }> {
  const records = await writeRecords(run, rows);
  const asked = asking ?? (await jobsList(run, rows, records.jobs));
  check(run);
  const around = inEnvelope(writeMembers(header(run, rows.length, asked)) + wrapXml('Records', PLACE));
  const [before = '', after = ''] = around.split(PLACE);
  return { body: new Blob([before, ...records.texts, after]), asked };
}
