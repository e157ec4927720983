/*
 * Has the server create a report, stores the PDF as a file and opens it. `runServerReport` first
 * looks for pending changes, then for a connection, and either check can end the run before a
 * request is sent. `fetchReport` needs two requests: the first creates the report and returns a
 * file id, the second gets the content of that file. Refusals become errors in `sendRequest`, and
 * `showFailure` turns them into an alert.
 */
import { media } from '#core/media/media';
import { navigate } from '#core/navigation/navigate';
import { describeSyncError, REPLY_NOT_FROM_SERVER_TEXT } from '#core/sync/engine/refusals';
import { sync } from '#core/sync/sync';
import { parseReplyTables } from '#core/sync/wire/reply';
import { parseReplyStatus } from '#core/sync/wire/replyStatus';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { addQuery } from '#core/view/pages/address';
import { database } from '#database/database';
import { parse } from '#database/map/parse';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { UserFacingError } from '#session/userFacingError';
import { type ReportParameters, reportedJobNumber, serializeParameters } from './paramLines';

/** Pending changes would be missing in the report. PDFs don't count, because no report contains them. */
async function hasPendingChanges(jobNumber: string): Promise<boolean> {
  const changes = await database.q({ table: 'Sync', conditions: [{ name: 'sfk', op: 'key', val: jobNumber }] });
  // A change in another table settles the answer, so the files are only read if all pending
  // changes are files.
  if (changes.some(({ stable: table }) => table !== 'File')) return true;
  const changedFileIds = new Set(changes.map(({ sid: rowId }) => String(rowId)));
  // With pending files 7 and 9, where 7 is a report and 9 is a photo, 9 makes this true; 7 alone
  // doesn't. The ids are compared as texts, so a number in one table matches a text in the other.
  return (await file.readSummaries()).some(
    ({ tableID, fitype }) => changedFileIds.has(String(tableID)) && fitype !== 'Report',
  );
}

async function offerSync(jobNumber: string): Promise<void> {
  const text =
    'There are outstanding changes on this job. You must sync this job back to Brantlow to get an up to date report.';
  if (await message.askYesNo(text, { title: 'Sync back to Brantlow?', buttons: ['Sync First', 'Cancel'] }))
    await navigate.toPage(addQuery('sync.html', { jobSearch: jobNumber }));
}

async function sendRequest(operation: Record<string, string>): Promise<string> {
  const reply = await sync.send(parse.create({}, { User: current.user.payid, Jobs: operation }));
  const { keyword, details } = parseReplyStatus(reply);
  if (keyword === 'FALSE') throw new UserFacingError(details);
  if (keyword === 'ERROR') throw new UserFacingError(reply.trim());
  // A reply without a keyword is accepted if it contains tables, as the reply with a file does.
  if (!keyword && !parseReplyTables(parse.map, reply)) throw new UserFacingError(REPLY_NOT_FROM_SERVER_TEXT);
  return reply;
}

async function fetchReport(reportName: string, parameters: string): Promise<{ name?: string; base64: string }> {
  const reply = await sendRequest({ Type: 'Report', Name: reportName, Params: parameters });
  // `sendRequest` returns the raw reply, so the status is parsed again to get the file id, which
  // follows "TRUE".
  const { keyword, details: fileId } = parseReplyStatus(reply);
  if (keyword !== 'TRUE' || !fileId) throw new UserFacingError();
  const fileReply = await sendRequest({ Type: 'GetFile', Params: fileId });
  const { GetFile: chunks = [] } = parseReplyTables(parse.map, fileReply) ?? {};
  // The file arrives in pieces, which are joined in the order of the reply. Line breaks inside
  // them are removed: "QUJ" and "D\n" give "QUJD".
  const base64 = chunks
    .map(({ Data }) => Data ?? '')
    .join('')
    .replace(/\s/g, '');
  if (!base64) throw new UserFacingError();
  return { name: String(chunks[0]?.FileName ?? ''), base64 };
}

/**
 * Returns `undefined` in place of a report, which tells `runServerReport` to stop without storing
 * a file.
 */
async function showFailure(error: unknown): Promise<undefined> {
  database.err('Report')(error);
  const reason = error instanceof UserFacingError ? error.message : describeSyncError(error);
  await message.alert(reason || 'The office did not send the report. Please try again.', {
    title: 'Cannot Generate Report',
  });
  return undefined;
}

export async function runServerReport(
  reportName: string,
  title: string,
  parameters: ReportParameters,
  jobNumber = parameters.rp || reportedJobNumber(),
): Promise<void> {
  const { rp: reportedJob } = parameters; // the job number that the user has entered, if the report has this parameter
  // Whether the user syncs or cancels, this run ends here, and the report must be started again.
  if (reportedJob && (await hasPendingChanges(reportedJob))) return offerSync(reportedJob);
  if (!(await navigate.checkConnection(true))) return;
  // Only the request is covered by `showFailure`. An error while the PDF is stored or opened
  // reaches the caller.
  const report = await spinner
    .showDuring(() => fetchReport(reportName, serializeParameters(parameters)))
    .catch(showFailure);
  if (!report) return;
  const name = title || report.name || 'report';
  const fileName = name.includes('.pdf') ? name : `${name}.pdf`;
  const pdf = file.create({
    type: 'Report',
    desc: fileName,
    rp: jobNumber,
    b64: report.base64,
    encoding: 'application/pdf',
  });
  // The file must be saved first, because it is opened by the `tableID` that saving returns.
  const [{ tableID }] = await spinner.showDuring(() => file.save(pdf));
  await media.loadMedia(tableID);
}
