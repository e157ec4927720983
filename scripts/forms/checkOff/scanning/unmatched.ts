import { signal } from '@preact/signals-core';
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { storage } from '#device/storage';
import { newLineFromObject } from '#forms/warehouse/records/objectEdits';
import { fetchObjectWithContents, findObjectAtOffice, SEARCH_FAILED } from '#forms/warehouse/records/objectRequests';
import { diary } from '#records/diary/diary';
import { addScan, scansOfDay } from '#records/diary/unmatchedScans';
import { itemNumberInCode } from '#records/items/labels';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { joinWithDashes } from '#values/text/strings';
import { showNotice } from '../checking/selectItem';
import { addItems, addUnknownItem } from '../items/addItems';
import { addArtwork } from '../items/objects';
import { reloadAndUpdateTotals, reloadLines } from '../state/lines';
import { checkOffSettings, checkOffState } from '../state/screen';

const asked = new Set<string>();

/** Each label has a question of its own, but one that is scanned again has no second. */
export async function askOnce(code: string, ask: () => Promise<unknown>): Promise<void> {
  if (asked.has(code)) return;
  asked.add(code);
  await ask().finally(() => asked.delete(code));
}

/** Without a diary entry there is no debrief: the device keeps the codes for the job. */
const keptKey = (): string => `erroneousScans/${current.removal.rnumber}`;
const keptChanges = signal(0);

function keptScans(): string {
  void keptChanges.value;
  return storage.get(keptKey()) ?? '';
}

/** Today's unmatched codes, where they are logged. */
export function erroneousScans(): string {
  if (checkOffSettings.shouldAskAboutUnknown()) return '';
  const day = dates.workDay();
  const logs = [keptScans(), current.diary.dddebrief].flatMap((log) => scansOfDay(log, day) || []);
  return logs.join('; ').replaceAll(day, dates.display(day));
}

const inTurn = createQueue();

/** Stored at once, and into the entry as it is now: the copy in the session may be older than the office's news. */
function log(code: string): Promise<void> {
  const [{ tableID, rpidnumber }, key, day] = [current.diary, keptKey(), dates.workDay()];
  return inTurn(async () => {
    const [stored] = tableID ? await diary.getByTid(tableID) : [];
    if (stored?.rpidnumber !== rpidnumber) {
      storage.set(key, addScan(storage.get(key) ?? '', day, code));
      keptChanges.value++;
      return;
    }
    const dddebrief = addScan(stored.dddebrief, day, code);
    if (dddebrief !== stored.dddebrief) await diary.save({ tableID, dddebrief });
    if (current.diary.tableID === tableID) current.diary = { ...current.diary, dddebrief };
  });
}

/** Who has scanned the wrong one finds no other way to have it out of the job. */
function tellTaken(ids: readonly number[], name: string): void {
  const run = async () => {
    await Promise.all(ids.map((id) => remcost.del(id)));
    showNotice(translate('Add of %1 Undone', name));
    await reloadAndUpdateTotals();
  };
  if (ids.length) showNotice(translate('Taken into this job: %1', name), { text: 'Undo', run });
}

/** A work that the warehouse has is taken into the job as it is, with what lies in it: there must be no second one. */
async function takeUp(code: string): Promise<void> {
  const object = await findObjectAtOffice(code, SEARCH_FAILED);
  if (object === undefined) return;
  if (!object) return addArtwork(code);
  const works = await fetchObjectWithContents(object);
  const job = current.removal.rnumber;
  // A colleague may have taken it up meanwhile.
  await sync.syncGet({ rpidnumber: job });
  const known = new Set((await remcost.get({ rp: job, type: 'Object' })).map(({ inid }) => inid));
  const added: number[] = [];
  for (const work of works) if (!known.has(work.ccode!)) added.push(...(await addItems([newLineFromObject(work)])));
  await sync.sendOneJob(job, reloadLines);
  tellTaken(added, joinWithDashes(object.cnumber, object.cdesc));
}

async function create(code: string): Promise<unknown> {
  if (checkOffState.isFineArt && checkOffSettings.isPerEntry()) return takeUp(code);
  const rcno = checkOffSettings.hasBarcodeLabels() ? undefined : itemNumberInCode(code);
  await addUnknownItem(rcno ? { rcno } : { rcbarcode: code });
  return message.alert('Item has been created for tracking purposes.', { title: 'Item Not Present' });
}

async function ask(code: string): Promise<unknown> {
  const visit = currentVisit();
  const [other] = await remcost.get(
    { estAct: 'A', conditions: [{ name: 'upper(rcbarcode)', op: 'eq', val: code.toUpperCase() }] },
    { fields: ['rpidnumber', 'rcdesc'], limit: 1 },
  );
  const answer = await visit.throwIfEnded(
    message.confirm('Item with scanned barcode: %1 does not exist in Current inventory', {
      title: 'Proceed?',
      buttons: ['Create as New Item', 'Do not Check off Item'],
      params: code,
      // Another customer's piece is hardly a new one of this job.
      danger: !!other,
      subject: other && `${other.rpidnumber}: ${translate(other.rcdesc)}`,
    }),
  );
  return answer === 1 && create(code);
}

/** A code that matches nothing is asked about or logged. */
export async function handleUnmatchedScan(code: string): Promise<void> {
  if (asked.has(code)) return;
  barcode.beep();
  if (!checkOffSettings.shouldAskAboutUnknown()) return log(code);
  await askOnce(code, () => ask(code));
}
