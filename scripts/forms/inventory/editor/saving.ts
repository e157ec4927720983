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
import { bb } from '#session/bb';
import { isParameterOn } from '#session/codes';
import { measures } from '#session/formats/measures';
import { isNewestItem, nextLabels } from '../adding/numbering';
import { type ChangedValues, changeItems, getDifferences } from '../items/changeLines';
import { itemNumberOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import type { EditSession, ItemFormValues } from './editSession';

/**
 * The functions with which a form is saved. `preSave` completes the values that the user has entered. `saveOverride`
 * then stores them, in place of the form editor.
 */
type SaveHandlers = Pick<DynamicModalDescription<ItemFormValues>, 'preSave' | 'saveOverride'>;

const dimensionColumns = ['rcdepth', 'rcwidth', 'rcheight'];
/** The columns on which the volume and the packing materials of an item depend. */
const sizeColumns = ['rcest', 'rccube', ...dimensionColumns, 'rcpacktype', 'rcpacktypelist'];
const weightColumns = ['rclbs', 'rckgs', 'rclbstotal', 'rckgstotal'];

const omitColumns = (row: Partial<ItemFormValues>, columns: readonly string[]): Partial<ItemFormValues> =>
  Object.fromEntries(Object.entries(row).filter(([column]) => !columns.includes(column)));

/** Returns the total weights for a new quantity, for companies that weigh all pieces of an item together. */
const scaleTotalWeights = (
  { rclbstotal: pounds, rckgstotal: kilograms, rcest: oldQuantity }: JobLine,
  newQuantity: string,
): ChangedValues => ({
  rclbstotal: scaleProportionally(pounds, oldQuantity, newQuantity, 2),
  rckgstotal: scaleProportionally(kilograms, oldQuantity, newQuantity, 2),
});

/** Returns the columns with the volume of one piece and of all pieces. */
const createVolumes = (unitVolume: string | undefined, quantity: string): ChangedValues => ({
  rccube: measures.totalVolume(unitVolume),
  rccubetot: measures.totalVolume(unitVolume, quantity),
});

/**
 * Completes the values that the user has entered in the form of an item by those that are calculated from them, such as
 * the total volume. Also remembers the packer and the pack methods for the next new item. If the user has changed the
 * label of the newest item, the next items continue from this label.
 */
function completeItemAndRememberDefaults(
  row: Partial<ItemFormValues>,
  item: Partial<ItemFormValues>,
): Partial<ItemFormValues> {
  const valuesForNextItem: PreservedValues = {};
  const completed = remcost.preSave(valuesForNextItem, row, item); // also fills `valuesForNextItem`
  const { rcpacker: packer, rcpackshortcut: packMethods = '' } = valuesForNextItem;
  if (packer) bb.set('lastPacker', packer);
  if (hasPackMethods({ rctype: item.rctype, rcpackshortcut: packMethods })) bb.set('lastPackMethod', packMethods);
  const { rclot: lotColour, rctag: lotNumber, rcno = '' } = { ...item, ...completed };
  const isRelabelled = lotColour !== item.rclot || lotNumber !== item.rctag || rcno !== item.rcno;
  if (isRelabelled && isNewestItem(item.tableID))
    Object.assign(nextLabels, { lotColour, lotNumber, itemNumber: itemNumberOf({ rcno }) + 1 });
  return completed;
}

/**
 * Saves what the user has entered in the form of an item. If a colleague has deleted the item while the form was open,
 * adds it again, so that the user's entries aren't lost.
 */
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

/** Whether the user has changed the packing materials or the crate of the item. */
const isRepacked = ({ packing, openedItem }: EditSession): boolean =>
  Object.keys(getDifferences(packing, openedItem)).length > 0;

/** Whether the user has changed anything on which the volume and the packing materials of the item depend. */
const hasSizeOrPackingChanged = (editing: EditSession, changedColumns: string[]): boolean =>
  changedColumns.some((column) => sizeColumns.includes(column)) || isRepacked(editing);

/**
 * Whether the volume of the item was calculated because the user has changed its dimensions or its crate. If they have
 * then typed another volume, the typed one is saved.
 */
function isVolumeFromDimensions(editing: EditSession, changedColumns: string[], enteredVolume?: string): boolean {
  if (!changedColumns.includes('rccube'))
    return changedColumns.some((column) => dimensionColumns.includes(column)) || isRepacked(editing);
  // The form has shown the calculated volume in the user's unit, which may round it. `calcVolume` converts to the
  // user's unit (with `true`) or back.
  const shownVolume = measures.calcVolume(editing.volumeFromDimensions.rccube, true);
  return enteredVolume === measures.calcVolume(shownVolume);
}

/**
 * Merges the quantity and the volume of an item if a colleague has changed them while the form was open. What the user
 * has changed in the form takes precedence over the stored values.
 */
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
 * Returns the function that completes the values of the form for a single item before they are stored. The function
 * calculates quantity, volume and weights again only if the user has changed something on which these depend. Otherwise
 * a corrected description could change the price.
 */
const createPreSave =
  (editing: EditSession): SaveHandlers['preSave'] =>
  (row, item, changedColumns) => {
    const { openedItem } = editing;
    const { rccube: initialVolume, xpad: cratePadding } = item;
    const quantity = parseQuantity(row.rcest ?? openedItem.rcest);
    const entered = {
      ...editing.packing,
      rccube: initialVolume,
      xpad: cratePadding,
      rcinstotal: openedItem.rcinstotal, // the insured value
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

/**
 * Returns the functions that save the form of a single item. `preSave` completes the entered values. `saveOverride`
 * stores them in place of the form editor, merged with what a colleague has changed in the same item while the form was
 * open.
 */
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
        // The quantity, and the volume of one piece and of all.
        const { rcest, rccube, rccubetot = openedItem.rccubetot } = row;
        const isUnchangedByOthers = stored.rcest === openedItem.rcest && stored.rccube === openedItem.rccube;
        const newSizes = isUnchangedByOthers
          ? { rcest, rccube, rccubetot }
          : mergeSizes(editing, row, stored, changedColumns);
        // `addPackingChange` increases the packing materials by as much as the item has grown since they were last
        // counted.
        const sizesBefore = { ...stored, ...editing.sizeAtLastCount };
        // If only a colleague has changed the quantity, their app has already adjusted the materials to it.
        const hasEnteredQuantity = changedColumns.includes('rcest');
        if (!hasEnteredQuantity) sizesBefore.rcest = stored.rcest;
        return addPackingChange({ ...change, ...newSizes }, sizesBefore);
      }),
  };
}

/**
 * Completes a change in asset management: if the user has changed the weight or volume of one piece, adds the new total
 * of all pieces. With a new volume, the item may also need other packing materials (`addPackingChange`).
 */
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

/**
 * Returns the function that saves a form of asset management, as the option `saveOverride` of the form. `fixedValues`
 * are always saved with the changes.
 */
export const createAssetSaveHandlers = (editing: EditSession, fixedValues?: ChangedValues): SaveHandlers => ({
  saveOverride(row) {
    const change = {
      ...getDifferences({ ...editing.volumeFromDimensions, ...row }, editing.openedItem),
      ...fixedValues,
    };
    return saveOrRestoreDeletedItem(editing.openedItem, change, (stored) => addTotals(change, stored));
  },
});

/**
 * Returns what the user has added to a text in a form. If they have changed "Dented" to "Dented, Faded", this is
 * "Faded". If they have replaced the text, returns the whole new text.
 */
const getAddedText = (text: string, shownText: string): string =>
  text.startsWith(shownText) ? text.slice(shownText.length).replace(/^[\s,]+/, '') : text;

/**
 * Returns the function that saves the form of several items, as the option `saveOverride` of the form. All items get
 * the values that the user has changed or chosen, even if the form already showed the chosen value (`pickedColumns`).
 * But they keep their own condition: the form shows the condition of only one item, so new damage is added to that of
 * the others. Packing materials aren't saved here, because they were stored as soon as the user had counted them.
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
