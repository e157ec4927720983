import { media } from '#core/media/media';
import { navigate } from '#core/navigation/navigate';
import { describeSyncError, NOT_FROM_OFFICE_TEXT } from '#core/sync/engine/refusals';
import { sync } from '#core/sync/sync';
import { readTables } from '#core/sync/wire/reply';
import { parseReplyStatus } from '#core/sync/wire/replyStatus';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { addQuery } from '#core/view/pages/address';
import { database } from '#database/database';
import { parse } from '#database/map/parse';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { UserFacingError } from '#session/userFacingError';
import { formatParameters, type ReportParameters, reportedJobNumber } from './paramLines';

/** A stored report that waits changes nothing of what the office would print. */
async function hasUnsentChanges(rp: string): Promise<boolean> {
  const changes = await database.q({ table: 'Sync', conditions: [{ name: 'sfk', op: 'key', val: rp }] });
  if (changes.some(({ stable }) => stable !== 'File')) return true;
  const changed = new Set(changes.map(({ sid }) => String(sid)));
  return (await file.readSummaries()).some(
    ({ tableID, fitype }) => changed.has(String(tableID)) && fitype !== 'Report',
  );
}

async function offerSync(rp: string): Promise<void> {
  const text =
    'There are outstanding changes on this job. You must sync this job back to Brantlow to get an up to date report.';
  if (await message.askYesNo(text, { title: 'Sync back to Brantlow?', buttons: ['Sync First', 'Cancel'] }))
    await navigate.toPage(addQuery('sync.html', { jobSearch: rp }));
}

async function ask(Jobs: Record<string, string>): Promise<string> {
  const reply = await sync.send(parse.create({}, { User: current.user.payid, Jobs }));
  const { keyword, details } = parseReplyStatus(reply);
  if (keyword === 'FALSE') throw new UserFacingError(details);
  if (keyword === 'ERROR') throw new UserFacingError(reply.trim());
  if (!keyword && !readTables(parse.map, reply)) throw new UserFacingError(NOT_FROM_OFFICE_TEXT);
  return reply;
}

async function fetchReport(Name: string, Params: string): Promise<{ name?: string; b64: string }> {
  const { keyword, details: id } = parseReplyStatus(await ask({ Type: 'Report', Name, Params }));
  if (keyword !== 'TRUE' || !id) throw new UserFacingError();
  const { GetFile: chunks = [] } = readTables(parse.map, await ask({ Type: 'GetFile', Params: id })) ?? {};
  const b64 = chunks
    .map(({ Data }) => Data ?? '')
    .join('')
    .replace(/\s/g, '');
  if (!b64) throw new UserFacingError();
  return { name: String(chunks[0]?.FileName ?? ''), b64 };
}

async function tellFailure(error: unknown): Promise<undefined> {
  database.err('Report')(error);
  const reason = error instanceof UserFacingError ? error.message : describeSyncError(error);
  await message.alert(reason || 'The office did not send the report. Please try again.', {
    title: 'Cannot Generate Report',
  });
  return undefined;
}

/** Has the office make a report, files it under its job and shows it. */
export async function runServerReport(
  name: string,
  title: string,
  parameters: ReportParameters,
  job = parameters.rp || reportedJobNumber(),
): Promise<void> {
  const { rp } = parameters;
  if (rp && (await hasUnsentChanges(rp))) return offerSync(rp);
  if (!(await navigate.checkConnection(true))) return;
  const made = await spinner.showDuring(() => fetchReport(name, formatParameters(parameters))).catch(tellFailure);
  if (!made) return;
  const called = title || made.name || 'report';
  const desc = called.includes('.pdf') ? called : `${called}.pdf`;
  const row = file.create({ type: 'Report', desc, rp: job, b64: made.b64, encoding: 'application/pdf' });
  const [{ tableID }] = await spinner.showDuring(() => file.save(row));
  await media.loadMedia(tableID);
}
