import type { Updates } from '#core/sync/sync';
import { DO_NOT_CLOSE } from '#core/toolkit/editor/description';
import type { Cells } from '#core/toolkit/editor/field';
import { message } from '#core/view/layers/message';
import type { Code, Remcost } from '#database/rows';
import { sendLine, typedIn } from '#forms/warehouse/records/objectEdits';
import { withObjectCodes } from '#forms/warehouse/records/objectRecords';
import { CASING_FAILED, change, currentDiary } from '#forms/warehouse/records/objectRequests';
import { remcost } from '#records/items/remcost';
import { SCANNED_OBJECT } from '#records/items/standIns';
import { goOn } from '#records/items/visits';
import { current } from '#session/current';
import { Refusal } from '#session/refusal';
import { product } from '#values/units';
import { get } from '../state/lines';

/** A line with what only the warehouse's record of the object holds. */
export type ObjectLine = Remcost & Pick<Code, 'cprojno' | 'csidemark' | 'csource'>;

/** Of the office's line only the edited columns count: the rest is older than the marks that have not been sent yet. */
async function takeAnswer(line: Remcost, typed: Cells, { Reminvent = [] }: Updates): Promise<void> {
  const answer = Reminvent.find(({ rcbarcode, riid }) =>
    line.rcbarcode ? rcbarcode === line.rcbarcode : riid === line.riid,
  );
  if (!answer) return;
  const edited = Object.entries(answer).filter(([column]) => column in typed);
  await remcost.save({ ...Object.fromEntries(edited), tableID: line.tableID });
  // The crew is at the next piece, or has its camera open.
  message.popup('Object Modified');
}

/** A line may stand for several pieces of one weight. */
function withTotals(typed: Cells, { rcest }: Remcost): Cells {
  if (!('rckgs' in typed)) return typed;
  const total = (weight: unknown) => (Number(rcest) > 1 ? product(String(weight), rcest, 2) : weight);
  return { ...typed, rckgstotal: total(typed.rckgs), rclbstotal: total(typed.rclbs) };
}

/** Stores the line, then sends it. Whatever becomes of that, the next sync takes the line along. */
export async function saveObject(entered: Partial<ObjectLine>, _: Partial<ObjectLine>, changed: string[]) {
  const [line] = await withObjectCodes(await remcost.getByTid(Number(entered.tableID)));
  if (!line) throw new Refusal('The item is gone.');
  const typed = withTotals(typedIn(entered, changed), line);
  const own = Object.entries(typed).filter(([column]) => column.startsWith('rc'));
  await remcost.save({ ...Object.fromEntries(own), tableID: line.tableID });
  if (await sendLine(line, typed, line.code?.record, (updates) => takeAnswer(line, typed, updates))) return undefined;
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
  if (
    await change(
      { type: 'AddArtwork', rpidnumber: current.removal.rnumber, objects: [object] },
      { failure: CASING_FAILED, done: ({ Reminvent }) => goOn(Reminvent).then(get) },
    )
  )
    await message.alert('New Object Created');
}
