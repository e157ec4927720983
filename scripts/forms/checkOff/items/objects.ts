import { sync } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import { message } from '#core/view/layers/message';
import { hasNetwork } from '#core/view/layers/networkCheck';
import type { Code, Remcost } from '#database/rows';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { kgsToPounds, poundsToKgs, product } from '#values/units';
import { SCANNED_OBJECT } from '../state/line';
import { get } from '../state/lines';
import { currentEntry } from '../state/screen';

/** A line with what only the warehouse's record of the object holds. */
export type ObjectLine = Remcost & Pick<Code, 'cprojno' | 'csidemark' | 'csource'>;

/** Answers the lines of the office's reply; nothing when it did not take the object. */
async function tellOffice(type: 'SaveObject' | 'AddArtwork', object: SyncObject) {
  await sync.setManualSync(true);
  const isDone = await sync.get(sync.wrapper({ type, rpidnumber: current.removal.rnumber, objects: [object] }));
  const lines = isDone ? (sync.getSyncData()?.updates.Reminvent ?? []) : undefined;
  void sync.finaliseSync();
  return lines;
}

function weights({ rckgs, rclbs }: Partial<Remcost>, { rcest }: Partial<Remcost>): Partial<Remcost> {
  const [kilograms, pounds] = [rckgs ?? poundsToKgs(rclbs), rclbs ?? kgsToPounds(rckgs)];
  const total = (weight: string) => (Number(rcest) > 1 ? product(weight, rcest, 2) : weight);
  return { rckgs: kilograms, rclbs: pounds, rckgstotal: total(kilograms), rclbstotal: total(pounds) };
}

/** Stores the line, then sends it. Whatever becomes of that, the next sync takes it along. */
export async function saveObject(entered: Partial<ObjectLine>, before: Partial<ObjectLine>, changed: string[]) {
  const isWeighed = changed.includes('rckgs') || changed.includes('rclbs');
  const row = { ...entered, ...(isWeighed && weights(entered, before)) };
  const { cprojno: _, csidemark: __, csource: ___, ...line } = row;
  await remcost.save(line);
  if (!hasNetwork()) return;
  const lines = await tellOffice('SaveObject', row);
  if (!lines) return void message.alert('Error Modifying Object. Please Try Again Later.');
  const answer = lines.find(({ rcbarcode, riid }) => (row.rcbarcode ? rcbarcode === row.rcbarcode : riid === row.riid));
  if (!answer) return;
  // The rest of the office's line is older than the marks that have not been sent yet.
  const edited = Object.entries(answer).filter(([column]) => column in line && column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(edited), tableID: line.tableID });
  void message.alert('Object Modified');
}

/** Only the office can give a new work of art its reference. */
export async function addArtwork(code: string): Promise<void> {
  const lines = await tellOffice('AddArtwork', {
    ...{ rcdesc: `${SCANNED_OBJECT} - ${code}`, rcitemmake: 'Barcode Scanner', rcbarcode: code },
    ...{ rcdepth: '0.00', rcwidth: '0.00', rcheight: '0.00', rckgs: '0.0' },
    ...{ rcclientref: '', rcitemcomment: '', rcitemfinish: '' },
    ...(currentEntry() && { diary: currentEntry() }),
  });
  if (lines) await get();
  await message.alert(lines ? 'New Object Created' : 'Error Creating Casing. Please Try Again Later.');
}
