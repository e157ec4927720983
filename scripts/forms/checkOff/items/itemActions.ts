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
    buttons: { del: line.rcdesc },
    preSave: (row, item) => remcost.preSave(undefined, row, item),
  });
}

/**
 * Problems from other checks are left out, so that the form has the button "Missing" at the delivery, even if the item
 * was missing at loading.
 */
const problemsInCurrentCheck = (line: JobLine): Partial<JobLine> =>
  Object.fromEntries(
    problemTypes.map(({ column, letter }) => [column, checkResultOf.value(line) === letter ? 'Y' : '']),
  );

/**
 * After the crew has ticked a whole container, the form stays closed until the user taps the switch `autoshow` or
 * leaves the page.
 */
const formButtons: FormButtons<RowValues> = {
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

export async function openItemEditor(tableID: number): Promise<void> {
  const [line] = await remcost.getByTid(tableID);
  const open = () => (line?.rcdesc === UNKNOWN_ITEM ? editUnknown(line) : line && editItem(line));
  if (await open()) await reloadAndUpdateTotals();
}

/** If a column is given, the user edits only the note in this column. */
async function openConditionForm(tableID: number, column?: NoteColumn): Promise<void> {
  const options = { autoShow: CONDITION_SETTING, column, isArrival: isCheckAtDestination.value };
  if (await condition.editCondition(tableID, options)) await reloadItems();
}

export const editCondition = (line: CheckOffItem): Promise<void> =>
  openConditionForm(line.tableID, conditionNoteColumn());

/** The forms open one after another, because the crew often scans items faster than they fill them in. */
const runInTurn = createQueue();

export const openFormsAfterTick = (tableID: number, visit: PageVisit): Promise<void> =>
  runInTurn(async () => {
    if (!visit.hasEnded && isSettingOn(CONDITION_SETTING)) await openConditionForm(tableID);
    if (!visit.hasEnded && isSettingOn(EDITOR_SETTING) && !checkOffState.isEditorSuppressed)
      await openItemEditor(tableID);
  });
