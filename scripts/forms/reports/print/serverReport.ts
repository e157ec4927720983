import { media } from '#core/media/media';
import { navigate } from '#core/navigation/navigate';
import { STRANGER, wordsFor } from '#core/sync/engine/refusals';
import { sync } from '#core/sync/sync';
import { readTables } from '#core/sync/wire/reply';
import { verdictOf } from '#core/sync/wire/verdict';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import { addQuery } from '#core/view/pages/address';
import { database } from '#database/database';
import { parse } from '#database/map/parse';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { Refusal } from '#session/refusal';
import { jobAtHand, type Parameters, reportParams } from './paramLines';

/** A stored report that waits changes nothing of what the office would print. */
async function hasUnsentChanges(rp: string): Promise<boolean> {
  const changes = await database.q({ table: 'Sync', conditions: [{ name: 'sfk', op: 'key', val: rp }] });
  if (changes.some(({ stable }) => stable !== 'File')) return true;
  const changed = new Set(changes.map(({ sid }) => String(sid)));
  return (await file.getLabels()).some(({ tableID, fitype }) => changed.has(String(tableID)) && fitype !== 'Report');
}

async function offerSync(rp: string): Promise<void> {
  const text =
    'There are outstanding changes on this job. You must sync this job back to Brantlow to get an up to date report.';
  if (await message.agrees(text, { title: 'Sync back to Brantlow?', buttons: ['Sync First', 'Cancel'] }))
    await navigate.toPage(addQuery('sync.html', { jobSearch: rp }));
}

async function ask(Jobs: Record<string, string>): Promise<string> {
  const reply = await sync.send(parse.create({}, { User: current.user.payid, Jobs }));
  const { word, rest } = verdictOf(reply);
  if (word === 'FALSE') throw new Refusal(rest);
  if (word === 'ERROR') throw new Refusal(reply.trim());
  if (!word && !readTables(parse.map, reply)) throw new Refusal(STRANGER);
  return reply;
}

async function fetchReport(Name: string, Params: string): Promise<{ name?: string; b64: string }> {
  const { word, rest: id } = verdictOf(await ask({ Type: 'Report', Name, Params }));
  if (word !== 'TRUE' || !id) throw new Refusal();
  const { GetFile: chunks = [] } = readTables(parse.map, await ask({ Type: 'GetFile', Params: id })) ?? {};
  const b64 = chunks
    .map(({ Data }) => Data ?? '')
    .join('')
    .replace(/\s/g, '');
  if (!b64) throw new Refusal();
  return { name: String(chunks[0]?.FileName ?? ''), b64 };
}

async function tellFailure(error: unknown): Promise<undefined> {
  database.err('Report')(error);
  const reason = error instanceof Refusal ? error.message : wordsFor(error);
  await message.alert(reason || 'The office did not send the report. Please try again.', {
    title: 'Cannot Generate Report',
  });
  return undefined;
}

/** Has the office make a report, files it under its job and shows it. */
export async function runOnServer(
  name: string,
  title: string,
  parameters: Parameters,
  job = parameters.rp || jobAtHand(),
): Promise<void> {
  const { rp } = parameters;
  if (rp && (await hasUnsentChanges(rp))) return offerSync(rp);
  if (!(await navigate.checkConnection(true))) return;
  const made = await spinner.during(() => fetchReport(name, reportParams(parameters))).catch(tellFailure);
  if (!made) return;
  const called = title || made.name || 'report';
  const desc = called.includes('.pdf') ? called : `${called}.pdf`;
  const row = file.create({ type: 'Report', desc, rp: job, b64: made.b64, encoding: 'application/pdf' });
  const [{ tableID }] = await spinner.during(() => file.save(row));
  await media.loadMedia(tableID);
}
