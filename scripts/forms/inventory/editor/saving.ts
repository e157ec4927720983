import { hasPackMethods } from '#core/condition/condition';
import { restoreDeletedRow } from '#core/toolkit/editor/deletedMeanwhile';
import type { DynamicModalDescription } from '#core/toolkit/editor/dynamicModal';
import type { Remcost } from '#database/rows';
import type { PreservedValues } from '#records/items/adding/itemRequest';
import { mergeEnteredValues } from '#records/items/mergeIntoItem';
import { applyCountedMaterials, pickPackingColumns } from '#records/items/packing/packList';
import { parseQuantity, totalWeightsOf } from '#records/items/packing/quantityChanges';
import { addPackingChange, scaleProportionally } from '#records/items/packing/repack';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { isParameterOn } from '#session/codes';
import { measures } from '#session/formats/measures';
import { isNewestLine, nextLabels } from '../adding/numbering';
import { type ChangedValues, changeLines, getDifferences } from '../items/changeLines';
import { itemNumberOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import type { EditSession, ItemFormValues } from './editSession';

type SaveHandlers = Pick<DynamicModalDescription<ItemFormValues>, 'preSave' | 'saveOverride'>;

const dimensionColumns = ['rcdepth', 'rcwidth', 'rcheight'];
/** The columns on which the volume and the packing materials of an item depend. */
const sizeColumns = ['rcest', 'rccube', ...dimensionColumns, 'rcpacktype', 'rcpacktypelist'];
const weightColumns = ['rclbs', 'rckgs', 'rclbstotal', 'rckgstotal'];

const omitColumns = (row: Partial<ItemFormValues>, columns: readonly string[]): Partial<ItemFormValues> =>
  Object.fromEntries(Object.entries(row).filter(([column]) => !columns.includes(column)));

/** Returns the total weights for a new quantity. Needed for offices that weigh all pieces of a line together. */
const scaleTotalWeights = (line: Remcost, quantity: string): ChangedValues => ({
  rclbstotal: scaleProportionally(line.rclbstotal, line.rcest, quantity, 2),
  rckgstotal: scaleProportionally(line.rckgstotal, line.rcest, quantity, 2),
});

/** Returns the volume of one piece and of all, as they are stored. */
const createVolumes = (unitVolume: string | undefined, quantity: string): ChangedValues => ({
  rccube: measures.totalVolume(unitVolume),
  rccubetot: measures.totalVolume(unitVolume, quantity),
});

/**
 * Calculates the values that depend on what the user has entered in the form of an item, such as its volume. The next
 * new items get the same packer and pack methods. If the item is the newest of the job and has another lot or number
 * now, they also continue from there.
 */
function completeItem(row: Partial<ItemFormValues>, item: Partial<ItemFormValues>): Partial<ItemFormValues> {
  const valuesForNextItem: PreservedValues = {};
  const completed = remcost.preSave(valuesForNextItem, row, item);
  if (valuesForNextItem.rcpacker) bb.set('lastPacker', valuesForNextItem.rcpacker);
  const { rcpackshortcut = '' } = valuesForNextItem;
  if (hasPackMethods({ rctype: item.rctype, rcpackshortcut })) bb.set('lastPackMethod', rcpackshortcut);
  const { rclot, rctag, rcno = '' } = { ...item, ...completed };
  const isRelabelled = rclot !== item.rclot || rctag !== item.rctag || rcno !== item.rcno;
  if (isRelabelled && isNewestLine(item.tableID))
    Object.assign(nextLabels, { rclot, rctag, tag: itemNumberOf({ rcno }) + 1 });
  return completed;
}

/**
 * Saves what the user has entered in the form of a line. If a colleague has deleted the line while the form was open,
 * stores it again as a new one, so that nothing that the user has typed is lost.
 */
async function saveOrRestore(
  line: Remcost,
  row: Partial<ItemFormValues>,
  createChange: (stored: Remcost) => ChangedValues,
): Promise<unknown> {
  if (await inventoryLines.read(line.tableID)) return changeLines(line.tableID, createChange);
  const restoredIds = await restoreDeletedRow('Remcost', { ...line }, getDifferences(row, line));
  await inventoryLines.reload();
  return restoredIds;
}

/** Whether the user has changed the packing materials or the crate of the item. */
const isRepacked = ({ packing, line }: EditSession): boolean => Object.keys(getDifferences(packing, line)).length > 0;

/** Whether the user has changed anything on which the volume and the packing of the item depend. */
const isResized = (editing: EditSession, changedColumns: string[]): boolean =>
  changedColumns.some((column) => sizeColumns.includes(column)) || isRepacked(editing);

/**
 * Whether the volume is calculated from the dimensions, because they or the crate have changed. If the user has typed
 * another volume after that, the typed one counts.
 */
function isVolumeFromDimensions(editing: EditSession, changedColumns: string[], rccube?: string): boolean {
  if (!changedColumns.includes('rccube'))
    return changedColumns.some((column) => dimensionColumns.includes(column)) || isRepacked(editing);
  // The form has shown the calculated volume in the user's unit, which may round it.
  const shownVolume = measures.calcVolume(editing.measuredVolume.rccube, true);
  return rccube === measures.calcVolume(shownVolume);
}

/**
 * Returns the quantity and volume to store if somebody else has changed them while the form was open: the user's values
 * for what they have changed, and the stored values for the rest.
 */
function combineSizes(
  editing: EditSession,
  row: Partial<ItemFormValues>,
  stored: Remcost,
  changedColumns: string[],
): ChangedValues {
  const hasNewVolume =
    changedColumns.some((column) => column === 'rccube' || dimensionColumns.includes(column)) || isRepacked(editing);
  const rcest = (changedColumns.includes('rcest') && row.rcest) || stored.rcest;
  const rccube = (hasNewVolume && row.rccube) || stored.rccube;
  return { rcest, rccube, rccubetot: measures.totalVolume(rccube, rcest) };
}

/**
 * Returns the functions that save the form of a single item. They calculate volume, weight and packing again only if
 * the user has changed something on which these depend. Otherwise a corrected description could change the price.
 */
export function createLineSaveHandlers(editing: EditSession): SaveHandlers {
  const { line } = editing;
  return {
    preSave(row, item, changedColumns) {
      const { rccube, xpad } = item;
      const rcest = parseQuantity(row.rcest ?? line.rcest);
      const entered = { ...editing.packing, rccube, xpad, rcinstotal: line.rcinstotal, ...row, rcest };
      const hasTypedVolume = !isVolumeFromDimensions(editing, changedColumns, row.rccube);
      const typedVolumes = hasTypedVolume ? createVolumes(entered.rccube, rcest) : {};
      const completed = { ...completeItem(entered, item), ...typedVolumes };
      const newValues = isResized(editing, changedColumns)
        ? completed
        : omitColumns(completed, ['rcest', 'rccube', 'rccubetot']);
      if (changedColumns.some((column) => weightColumns.includes(column))) return newValues;
      // The user has entered no weight. Then only a new quantity changes the weights.
      if (!changedColumns.includes('rcest')) return omitColumns(newValues, weightColumns);
      const areLinesWeighed = isParameterOn('AutoCalcTare');
      return areLinesWeighed
        ? { ...omitColumns(newValues, weightColumns), ...scaleTotalWeights(line, rcest) }
        : newValues;
    },
    saveOverride: (row, _, changedColumns) =>
      saveOrRestore(line, row, (stored) => {
        const change = getDifferences(row, line);
        if (!isResized(editing, changedColumns)) return change;
        if (isRepacked(editing))
          Object.assign(change, applyCountedMaterials(stored, editing.storedPacking, editing.packing));
        const { rcest, rccube, rccubetot = line.rccubetot } = row;
        const isUnchangedByOthers = stored.rcest === line.rcest && stored.rccube === line.rccube;
        const newSizes = isUnchangedByOthers
          ? { rcest, rccube, rccubetot }
          : combineSizes(editing, row, stored, changedColumns);
        // The materials are scaled from the quantity and volume for which they were counted to the new ones.
        const before = { ...stored, ...editing.valuesAtCount };
        // If only a colleague has changed the quantity, the materials are already scaled to it.
        if (!changedColumns.includes('rcest')) before.rcest = stored.rcest;
        return addPackingChange({ ...change, ...newSizes }, before);
      }),
  };
}

/** Completes the change of a product or its item: the total weight and volume follow from those of one piece. */
function addTotals(change: ChangedValues, stored: Remcost): ChangedValues {
  const changedLine = { ...stored, ...change };
  const { rccube, rcest } = changedLine;
  return {
    ...change,
    ...((change.rclbs ?? change.rckgs) !== undefined && totalWeightsOf(changedLine)),
    ...(change.rccube !== undefined &&
      addPackingChange({ rccube, rccubetot: measures.totalVolume(rccube, rcest) }, stored)),
  };
}

/** Returns the function that saves the form of asset management. `fixedValues` are always written with the changes. */
export const createAssetSaveHandlers = (editing: EditSession, fixedValues?: ChangedValues): SaveHandlers => ({
  saveOverride(row) {
    const change = { ...getDifferences({ ...editing.measuredVolume, ...row }, editing.line), ...fixedValues };
    return saveOrRestore(editing.line, change, (stored) => addTotals(change, stored));
  },
});

/**
 * Returns what the user has added to the text that the form showed: "Faded", if they have changed "Dented" to "Dented,
 * Faded". If they have written a new text, returns all of it.
 */
const getAddedText = (text: string, shownText: string): string =>
  text.startsWith(shownText) ? text.slice(shownText.length).replace(/^[\s,]+/, '') : text;

/**
 * Returns the function that saves the form of several lines. The lines get only the values that the user has changed or
 * chosen. The form shows the condition of one line only, so lines with another condition keep it, and new damage is
 * added to it. Packing materials are not saved here, because they were stored when the user counted them.
 */
export const createMultiLineSaveHandlers = ({ ids, line, pickedColumns }: EditSession): SaveHandlers => ({
  saveOverride(row, _, changedColumns) {
    const columns = [...changedColumns, ...pickedColumns].filter((column) => !(column in pickPackingColumns(line)));
    const change: ChangedValues = Object.fromEntries(columns.map((column) => [column, row[column]]));
    const { rccondition } = change;
    if (rccondition === undefined) return changeLines(ids, () => change);
    const changeWithNewDamage = { ...change, rccondition: getAddedText(rccondition, line.rccondition) };
    return changeLines(ids, (stored) =>
      stored.rccondition === line.rccondition ? change : mergeEnteredValues(stored, changeWithNewDamage),
    );
  },
});
