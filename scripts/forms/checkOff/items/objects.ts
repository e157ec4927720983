import type { Updates } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import { message } from '#core/view/layers/message';
import type { Code, Remcost } from '#database/rows';
import { CASING_FAILED, change, currentDiary, KEPT, SAVE_FAILED } from '#forms/warehouse/records/objectRequests';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { kgsToPounds, poundsToKgs, product } from '#values/units';
import { SCANNED_OBJECT } from '../state/line';
import { get } from '../state/lines';

/** A line with what only the warehouse's record of the object holds. */
export type ObjectLine = Remcost & Pick<Code, 'cprojno' | 'csidemark' | 'csource'>;

const request = (type: 'SaveObject' | 'AddArtwork', object: SyncObject) => ({
  type,
  rpidnumber: current.removal.rnumber,
  objects: [object],
});

function weights({ rckgs, rclbs }: Partial<Remcost>, { rcest }: Partial<Remcost>): Partial<Remcost> {
  const [kilograms, pounds] = [rckgs ?? poundsToKgs(rclbs), rclbs ?? kgsToPounds(rckgs)];
  const total = (weight: string) => (Number(rcest) > 1 ? product(weight, rcest, 2) : weight);
  return { rckgs: kilograms, rclbs: pounds, rckgstotal: total(kilograms), rclbstotal: total(pounds) };
}

/** Of the office's line only the edited columns count: the rest is older than the marks that have not been sent yet. */
async function takeAnswer(line: Partial<Remcost>, { Reminvent = [] }: Updates): Promise<void> {
  const answer = Reminvent.find(({ rcbarcode, riid }) =>
    line.rcbarcode ? rcbarcode === line.rcbarcode : riid === line.riid,
  );
  if (!answer) return;
  const edited = Object.entries(answer).filter(([column]) => column in line && column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(edited), tableID: line.tableID });
  void message.alert('Object Modified');
}

/** Stores the line, then sends it. Whatever becomes of that, the next sync takes the line along. */
export async function saveObject(entered: Partial<ObjectLine>, before: Partial<ObjectLine>, changed: string[]) {
  const isWeighed = changed.includes('rckgs') || changed.includes('rclbs');
  const row = { ...entered, ...(isWeighed && weights(entered, before)) };
  const { cprojno: _, csidemark: __, csource: ___, ...line } = row;
  await remcost.save(line);
  // What only the warehouse holds would be lost with the form.
  const isAllKept = changed.every((column) => column in line);
  const isDone = await change(request('SaveObject', row), {
    failure: SAVE_FAILED,
    remark: isAllKept ? KEPT : undefined,
    done: (updates) => takeAnswer(line, updates),
  });
  if (isDone || isAllKept) return undefined;
  await get();
  return DO_NOT_CLOSE;
}

/** Only the office can give a new work of art its reference. */
export async function addArtwork(code: string): Promise<void> {
  const object = {
    rcdesc: `${SCANNED_OBJECT} - ${code}`,
    rcitemmake: 'Barcode Scanner',
    rcbarcode: code,
    rcdepth: '0.00',
    rcwidth: '0.00',
    rcheight: '0.00',
    rckgs: '0.0',
    rcclientref: '',
    rcitemcomment: '',
    rcitemfinish: '',
    ...currentDiary(),
  };
  if (await change(request('AddArtwork', object), { failure: CASING_FAILED, done: get }))
    await message.alert('New Object Created');
}
