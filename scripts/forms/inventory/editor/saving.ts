import { hasPackMethods } from '#core/condition/condition';
import { restoreDeletedRow } from '#core/toolkit/editor/deletedMeanwhile';
import type { DynamicModalDescription } from '#core/toolkit/editor/dynamicModal';
import type { JobLine } from '#database/rows';
import type { PreservedValues } from '#records/items/adding/itemRequest';
import { mergeEnteredValues } from '#records/items/mergeIntoItem';
import { applyCountedMaterials, pickPackingColumns } from '#records/items/packing/packList';
import { parseQuantity, totalWeightsOf } from '#records/items/packing/quantityChanges';
import { addPackingChange, scaleProportionally } from '#records/items/packing/repack';
import { remcost } from '#records/items/remcost';
import { isParameterOn } from '#session/codes';
import { measures } from '#session/formats/measures';
import { setNewItemValues } from '#session/newItemValues';
import { isNewestItem, nextLabels } from '../adding/numbering';
import { type ChangedValues, changeItems, getDifferences } from '../items/changeLines';
import { itemNumberOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import type { EditSession, ItemFormValues } from './editSession';

type SaveHandlers = Pick<DynamicModalDescription<ItemFormValues>, 'preSave' | 'saveOverride'>;

const dimensionColumns = ['rcdepth', 'rcwidth', 'rcheight'];
/** The columns on which the volume and the packing materials of an item depend. */
const sizeColumns = ['rcest', 'rccube', ...dimensionColumns, 'rcpacktype', 'rcpacktypelist'];
const weightColumns = ['rclbs', 'rckgs', 'rclbstotal', 'rckgstotal'];

const omitColumns = (row: Partial<ItemFormValues>, columns: readonly string[]): Partial<ItemFormValues> =>
  Object.fromEntries(Object.entries(row).filter(([column]) => !columns.includes(column)));

/** For companies that weigh all pieces of an item together (`AutoCalcTare`). */
const scaleTotalWeights = (
  { rclbstotal: pounds, rckgstotal: kilograms, rcest: oldQuantity }: JobLine,
  newQuantity: string,
): ChangedValues => ({
  rclbstotal: scaleProportionally(pounds, oldQuantity, newQuantity, 2),
  rckgstotal: scaleProportionally(kilograms, oldQuantity, newQuantity, 2),
});

const createVolumes = (unitVolume: string | undefined, quantity: string): ChangedValues => ({
  rccube: measures.totalVolume(unitVolume),
  rccubetot: measures.totalVolume(unitVolume, quantity),
});

function completeItemAndRememberDefaults(
  row: Partial<ItemFormValues>,
  item: Partial<ItemFormValues>,
): Partial<ItemFormValues> {
  const valuesForNextItem: PreservedValues = {};
  const completed = remcost.preSave(valuesForNextItem, row, item); // also fills `valuesForNextItem`
  const { rcpacker: packer, rcpackshortcut: packMethods = '' } = valuesForNextItem;
  if (packer) setNewItemValues({ lastPacker: packer });
  if (hasPackMethods({ rctype: item.rctype, rcpackshortcut: packMethods }))
    setNewItemValues({ lastPackMethod: packMethods });
  const { rclot: lotColour, rctag: lotNumber, rcno = '' } = { ...item, ...completed };
  const isRelabelled = lotColour !== item.rclot || lotNumber !== item.rctag || rcno !== item.rcno;
  // The next items continue after the label of the newest item. In an older item, a new label is only a correction.
  if (isRelabelled && isNewestItem(item.tableID))
    Object.assign(nextLabels, { lotColour, lotNumber, itemNumber: itemNumberOf({ rcno }) + 1 });
  return completed;
}

/** A colleague may have deleted the item while the form was open. The user's entries must not be lost. */
async function saveOrRestoreDeletedItem(
  openedItem: JobLine,
  formValues: Partial<ItemFormValues>,
  createChange: (stored: JobLine) => ChangedValues,
): Promise<unknown> {
  const stillExists = !!(await inventoryItems.read(openedItem.tableID));
  if (stillExists) return changeItems(openedItem.tableID, createChange);
  const restoredIds = await restoreDeletedRow('Remcost', { ...openedItem }, getDifferences(formValues, openedItem));
  await inventoryItems.reload();
  return restoredIds;
}

const isRepacked = ({ packing, openedItem }: EditSession): boolean =>
  Object.keys(getDifferences(packing, openedItem)).length > 0;

const hasSizeOrPackingChanged = (editing: EditSession, changedColumns: string[]): boolean =>
  changedColumns.some((column) => sizeColumns.includes(column)) || isRepacked(editing);

/** If the user has changed the dimensions, and then typed another volume, the typed one is saved. */
function isVolumeFromDimensions(editing: EditSession, changedColumns: string[], enteredVolume?: string): boolean {
  if (!changedColumns.includes('rccube'))
    return changedColumns.some((column) => dimensionColumns.includes(column)) || isRepacked(editing);
  // The form has shown the calculated volume in the user's unit, which may round it.
  const shownVolume = measures.calcVolume(editing.volumeFromDimensions.rccube, true);
  return enteredVolume === measures.calcVolume(shownVolume);
}

/** A colleague has changed the size while the form was open. What the user has changed takes precedence. */
function mergeSizes(
  editing: EditSession,
  row: Partial<ItemFormValues>,
  stored: JobLine,
  changedColumns: string[],
): ChangedValues {
  const hasNewVolume =
    changedColumns.some((column) => column === 'rccube' || dimensionColumns.includes(column)) || isRepacked(editing);
  const quantity = (changedColumns.includes('rcest') && row.rcest) || stored.rcest;
  const volume = (hasNewVolume && row.rccube) || stored.rccube;
  return { rcest: quantity, rccube: volume, rccubetot: measures.totalVolume(volume, quantity) };
}

/**
 * Quantity, volume and weights only change if the user has changed something on which they depend. Otherwise a
 * corrected description could change the price.
 */
const createPreSave =
  (editing: EditSession): SaveHandlers['preSave'] =>
  (row, item, changedColumns) => {
    const { openedItem } = editing;
    const { rccube: initialVolume, xpad: cratePadding } = item;
    const quantity = parseQuantity(row.rcest ?? openedItem.rcest, openedItem.rcest);
    const entered = {
      ...editing.packing,
      rccube: initialVolume,
      xpad: cratePadding,
      rcinstotal: openedItem.rcinstotal,
      ...row,
      rcest: quantity,
    };
    const hasTypedVolume = !isVolumeFromDimensions(editing, changedColumns, row.rccube);
    const typedVolumes = hasTypedVolume ? createVolumes(entered.rccube, quantity) : {};
    const completed = { ...completeItemAndRememberDefaults(entered, item), ...typedVolumes };
    const newValues = hasSizeOrPackingChanged(editing, changedColumns)
      ? completed
      : omitColumns(completed, ['rcest', 'rccube', 'rccubetot']);
    const hasEnteredWeight = changedColumns.some((column) => weightColumns.includes(column));
    if (hasEnteredWeight) return newValues;
    const hasEnteredQuantity = changedColumns.includes('rcest');
    if (!hasEnteredQuantity) return omitColumns(newValues, weightColumns);
    const areItemsWeighed = isParameterOn('AutoCalcTare');
    return areItemsWeighed
      ? { ...omitColumns(newValues, weightColumns), ...scaleTotalWeights(openedItem, quantity) }
      : newValues;
  };

export function createItemSaveHandlers(editing: EditSession): SaveHandlers {
  const { openedItem } = editing;
  return {
    preSave: createPreSave(editing),
    saveOverride: (row, _, changedColumns) =>
      saveOrRestoreDeletedItem(openedItem, row, (stored) => {
        const change = getDifferences(row, openedItem);
        if (!hasSizeOrPackingChanged(editing, changedColumns)) return change;
        if (isRepacked(editing))
          Object.assign(change, applyCountedMaterials(stored, editing.storedPacking, editing.packing));
        const { rcest, rccube, rccubetot = openedItem.rccubetot } = row;
        const isUnchangedByOthers = stored.rcest === openedItem.rcest && stored.rccube === openedItem.rccube;
        const newSizes = isUnchangedByOthers
          ? { rcest, rccube, rccubetot }
          : mergeSizes(editing, row, stored, changedColumns);
        // `addPackingChange` adjusts the materials to how much the item has grown since they were last counted.
        const sizesBefore = { ...stored, ...editing.sizeAtLastCount };
        // If only a colleague has changed the quantity, their app has already adjusted the materials to it.
        const hasEnteredQuantity = changedColumns.includes('rcest');
        if (!hasEnteredQuantity) sizesBefore.rcest = stored.rcest;
        return addPackingChange({ ...change, ...newSizes }, sizesBefore);
      }),
  };
}

function addTotals(change: ChangedValues, stored: JobLine): ChangedValues {
  const changedItem = { ...stored, ...change };
  const { rccube: volume, rcest: quantity } = changedItem;
  const hasNewWeight = (change.rclbs ?? change.rckgs) !== undefined;
  const hasNewVolume = change.rccube !== undefined;
  return {
    ...change,
    ...(hasNewWeight && totalWeightsOf(changedItem)),
    ...(hasNewVolume &&
      addPackingChange({ rccube: volume, rccubetot: measures.totalVolume(volume, quantity) }, stored)),
  };
}

export const createAssetSaveHandlers = (editing: EditSession, fixedValues?: ChangedValues): SaveHandlers => ({
  saveOverride(row) {
    const change = {
      ...getDifferences({ ...editing.volumeFromDimensions, ...row }, editing.openedItem),
      ...fixedValues,
    };
    return saveOrRestoreDeletedItem(editing.openedItem, change, (stored) => addTotals(change, stored));
  },
});

/** Returns "Faded" for "Dented, Faded" if the form has shown "Dented". Returns a replaced text as a whole. */
const getAddedText = (text: string, shownText: string): string =>
  text.startsWith(shownText) ? text.slice(shownText.length).replace(/^[\s,]+/, '') : text;

/**
 * The form shows the condition of only one item, so new damage is added to the condition of the others. Packing
 * materials aren't saved here, because they were stored as soon as the user had counted them.
 */
export const createMultiItemSaveHandlers = ({ ids, openedItem, pickedColumns }: EditSession): SaveHandlers => ({
  saveOverride(row, _, changedColumns) {
    const packingColumns = pickPackingColumns(openedItem);
    const columns = [...changedColumns, ...pickedColumns].filter((column) => !(column in packingColumns));
    const change: ChangedValues = Object.fromEntries(columns.map((column) => [column, row[column]]));
    const { rccondition: enteredCondition } = change;
    if (enteredCondition === undefined) return changeItems(ids, () => change);
    const { rccondition: shownCondition } = openedItem;
    const changeWithNewDamage = { ...change, rccondition: getAddedText(enteredCondition, shownCondition) };
    return changeItems(ids, (stored) => {
      const hasShownCondition = stored.rccondition === shownCondition;
      return hasShownCondition ? change : mergeEnteredValues(stored, changeWithNewDamage);
    });
  },
});
