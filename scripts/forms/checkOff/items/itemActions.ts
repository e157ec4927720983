import { autoShow } from '#core/condition/autoShow';
import { condition, type NoteColumn } from '#core/condition/condition';
import { media } from '#core/media/media';
import type { FormButtons } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { RowValues } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import type { Visit } from '#core/view/pages/visit';
import type { Remcost } from '#database/rows';
import { objectLineFields } from '#forms/warehouse/editing/objectFields';
import { toFormLine } from '#forms/warehouse/records/objectEdits';
import { joinObjectCodes } from '#forms/warehouse/records/objectRecords';
import { problemTypes } from '#records/items/checks/problemTypes';
import { UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { isSettingOn } from '#session/codes';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { currentCheck } from '../checking/ticks';
import { checkResultOf, isArrival, noteColumn } from '../state/checkResults';
import type { CheckOffLine } from '../state/line';
import { reloadAndUpdateTotals, reloadLines } from '../state/lines';
import { checkOffSettings, checkOffState } from '../state/screen';
import { saveObject } from './objects';

const CONDITION = 'ShowConditionCheckOff';
const EDITOR = 'ShowEditorCheckOff';
const editorSwitch = autoShow(EDITOR);

function editUnknown(line: Remcost) {
  void message.alert(
    'This item is unknown on this job. You can make changes on the inventory screen to add this item to the job.',
    { title: 'Unknown Item' },
  );
  return dynamicModal.open<Remcost>({
    title: 'Edit Unknown Item',
    table: 'Remcost',
    item: line,
    values: [
      { text: 'Description', value: 'rcdesc', group: 'Details', disabled: true },
      { text: 'Number', value: 'rcno', disabled: true },
      { text: 'Barcode', value: 'rcbarcode', groupClass: 'hideable detailsHide' },
      { text: 'Comments', value: 'rcitemcomment', group: 'Other' },
    ],
    buttons: { del: line.rcdesc },
    preSave: (row, item) => remcost.preSave(undefined, row, item),
  });
}

/** The buttons offer the way out of the state at this diary entry, whatever happened at another. */
const flagsAtVisit = (line: Remcost): Partial<Remcost> =>
  Object.fromEntries(
    problemTypes.map(({ column, letter }) => [column, checkResultOf.value(line) === letter ? 'Y' : '']),
  );

const buttons: FormButtons<RowValues> = {
  missing: true,
  notdelivered: true,
  notcollected: true,
  checkListCurrent: currentCheck,
  camera: ({ tableID }) => media.addPhoto(Number(tableID), 'Remcost'),
  autoshow: {
    ...editorSwitch,
    run() {
      checkOffState.isEditorSuppressed = false;
      return editorSwitch.run();
    },
  },
};

async function editObject(line: Remcost) {
  const known = toFormLine((await joinObjectCodes([line]))[0]!);
  const item = { ...known, ...(checkOffSettings.isPerEntry() && flagsAtVisit(line)) };
  return dynamicModal.open<RowValues>({
    title: `${translate('Edit Item')}: ${line.rcno && `${line.rcno}. `}${line.rcdesc}`,
    table: 'Remcost',
    item,
    values: objectLineFields(known),
    saveOverride: saveObject,
    buttons,
  });
}

export async function openItemEditor(tableID: number): Promise<void> {
  const [line] = await remcost.getByTid(tableID);
  const open = () => (line?.rcdesc === UNKNOWN_ITEM ? editUnknown(line) : line && editObject(line));
  if (await open()) await reloadAndUpdateTotals();
}

async function askCondition(tableID: number, column?: NoteColumn): Promise<void> {
  const options = { autoShow: CONDITION, column, isArrival: isArrival.value };
  if (await condition.editCondition(tableID, options)) await reloadLines();
}

/** A tile's button notes the state in which the current check found the piece. */
export const editCondition = (line: CheckOffLine): Promise<void> => askCondition(line.tableID, noteColumn());

/** Pieces are scanned faster than they are described: their windows come one after the other. */
const inTurn = createQueue();

/** The windows that the user has asked to see for each piece that he checks off. */
export const openFormsAfterTick = (tableID: number, visit: Visit): Promise<void> =>
  inTurn(async () => {
    if (!visit.hasEnded && isSettingOn(CONDITION)) await askCondition(tableID);
    if (!visit.hasEnded && isSettingOn(EDITOR) && !checkOffState.isEditorSuppressed) await openItemEditor(tableID);
  });
