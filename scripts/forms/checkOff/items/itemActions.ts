import { autoShowCommand } from '#core/condition/autoShow';
import { condition, type NoteColumn } from '#core/condition/condition';
import { media } from '#core/media/media';
import type { FormButtons } from '#core/toolkit/editor/description';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { RowValues } from '#core/toolkit/editor/field';
import { message } from '#core/view/dialogs/message';
import type { PageVisit } from '#core/view/pages/visit';
import type { JobLine } from '#database/rows';
import { objectLineFields } from '#forms/warehouse/editing/objectFields';
import { addWarehouseValues } from '#forms/warehouse/records/objectEdits';
import { joinWarehouseObjects } from '#forms/warehouse/records/objectRecords';
import { problemTypes } from '#records/items/checks/problemTypes';
import { UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { isSettingOn } from '#session/codes';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { currentCheck } from '../checking/ticks';
import { checkResultOf, conditionNoteColumn, isCheckAtDestination } from '../state/checkResults';
import type { CheckOffItem } from '../state/line';
import { reloadAndUpdateTotals, reloadItems } from '../state/lines';
import { checkOffSettings, checkOffState } from '../state/screen';
import { saveObject } from './objects';

/** The settings that open the form for the condition, or for the whole item, after each tick. */
const CONDITION_SETTING = 'ShowConditionCheckOff';
const EDITOR_SETTING = 'ShowEditorCheckOff';
const editorSwitch = autoShowCommand(EDITOR_SETTING);

/**
 * Opens the form of a placeholder that was added for an unknown label. The user can only edit its comments, and a
 * message tells them how to turn it into a real item.
 */
function editUnknown(line: JobLine) {
  void message.alert(
    'This item is unknown on this job. You can make changes on the inventory screen to add this item to the job.',
    { title: 'Unknown Item' },
  );
  return dynamicModal.open<JobLine>({
    title: 'Edit Unknown Item',
    table: 'Remcost',
    item: line,
    values: [
      { text: 'Description', value: 'rcdesc', group: 'Details', disabled: true },
      { text: 'Number', value: 'rcno', disabled: true },
      { text: 'Barcode', value: 'rcbarcode', groupClass: 'hideable detailsHide' },
      { text: 'Comments', value: 'rcitemcomment', group: 'Other' },
    ],
    buttons: { del: line.rcdesc }, // shows "Delete", and names the item in the question
    preSave: (row, item) => remcost.preSave(undefined, row, item),
  });
}

/**
 * Returns the columns for the problems of an item, such as `rcmissing`, according to the current inventory check only.
 * So the form has the button "Missing" at the delivery, even if the item was missing at loading.
 */
const problemsInCurrentCheck = (line: JobLine): Partial<JobLine> =>
  Object.fromEntries(
    problemTypes.map(({ column, letter }) => [column, checkResultOf.value(line) === letter ? 'Y' : '']),
  );

/**
 * The buttons in the form of an inventory item: for problems such as "Missing", for a photo, and a switch with which
 * the user decides whether this form opens after each tick. After the crew has ticked a whole container, the form stays
 * closed until the user taps this switch or leaves the page.
 */
const formButtons: FormButtons<RowValues> = {
  missing: true,
  notdelivered: true,
  notcollected: true,
  checkListCurrent: currentCheck, // the check to which the problems belong
  camera: ({ tableID }) => media.addPhoto(Number(tableID), 'Remcost'),
  autoshow: {
    ...editorSwitch,
    run() {
      checkOffState.isEditorSuppressed = false;
      return editorSwitch.run();
    },
  },
};

/** Opens the form of an inventory item. For a work of art, the form also shows values from the warehouse. */
async function editItem(line: JobLine) {
  const formLine = addWarehouseValues((await joinWarehouseObjects([line]))[0]!);
  const item = { ...formLine, ...(checkOffSettings.hasCheckPerDiaryEntry() && problemsInCurrentCheck(line)) };
  return dynamicModal.open<RowValues>({
    title: `${translate('Edit Item')}: ${line.rcno && `${line.rcno}. `}${line.rcdesc}`,
    table: 'Remcost',
    item,
    values: objectLineFields(formLine),
    saveOverride: saveObject,
    buttons: formButtons,
  });
}

/** Opens the form of the inventory item with this row ID. */
export async function openItemEditor(tableID: number): Promise<void> {
  const [line] = await remcost.getByTid(tableID);
  const open = () => (line?.rcdesc === UNKNOWN_ITEM ? editUnknown(line) : line && editItem(line));
  if (await open()) await reloadAndUpdateTotals();
}

/** Opens the form for the condition of an item. If a column is given, the user edits only the note in this column. */
async function openConditionForm(tableID: number, column?: NoteColumn): Promise<void> {
  const options = { autoShow: CONDITION_SETTING, column, isArrival: isCheckAtDestination.value };
  if (await condition.editCondition(tableID, options)) await reloadItems();
}

/** Opens the note about the condition of an item in the current check, after a tap on a button of the item's tile. */
export const editCondition = (line: CheckOffItem): Promise<void> =>
  openConditionForm(line.tableID, conditionNoteColumn());

/** Runs functions one after the other, because the crew often scans items faster than they fill in the forms. */
const runInTurn = createQueue();

/** Opens the forms that the user has chosen to see after each tick, unless they have left the page. */
export const openFormsAfterTick = (tableID: number, visit: PageVisit): Promise<void> =>
  runInTurn(async () => {
    if (!visit.hasEnded && isSettingOn(CONDITION_SETTING)) await openConditionForm(tableID);
    if (!visit.hasEnded && isSettingOn(EDITOR_SETTING) && !checkOffState.isEditorSuppressed)
      await openItemEditor(tableID);
  });
