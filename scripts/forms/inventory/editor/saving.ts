import { hasPackMethods } from '#core/condition/condition';
import { restoreDeletedRow } from '#core/toolkit/editor/deletedMeanwhile';
import type { DynamicModalDescription } from '#core/toolkit/editor/dynamicModal';
import type { Remcost } from '#database/rows';
import type { PreservedValues } from '#records/items/adding/itemRequest';
import { addToNotes } from '#records/items/mergeIntoItem';
import { parseQuantity, totalWeightsOf } from '#records/items/packing/figures';
import { applyCounts, pickPackingColumns } from '#records/items/packing/packList';
import { proRata, repackEdited } from '#records/items/packing/repack';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { isParameterOn } from '#session/codes';
import { measures } from '#session/formats/measures';
import { isNewestLine, nextLabels } from '../adding/numbering';
import { type ChangedValues, changeLines, getDifferences } from '../items/changeLines';
import { itemNumberOf } from '../state/line';
import { lines } from '../state/lines';
import type { EditSession, Item } from './editSession';

type Saving = Pick<DynamicModalDescription<Item>, 'preSave' | 'saveOverride'>;

const dimensions = ['rcdepth', 'rcwidth', 'rcheight'];
const sizes = ['rcest', 'rccube', ...dimensions, 'rcpacktype', 'rcpacktypelist'];
const weights = ['rclbs', 'rckgs', 'rclbstotal', 'rckgstotal'];

const without = (row: Partial<Item>, columns: readonly string[]): Partial<Item> =>
  Object.fromEntries(Object.entries(row).filter(([column]) => !columns.includes(column)));

/** Where whole lines are weighed, nothing else makes their weight follow the quantity. */
const scaledWeights = (line: Remcost, rcest: string): ChangedValues => ({
  rclbstotal: proRata(line.rclbstotal, line.rcest, rcest, 2),
  rckgstotal: proRata(line.rckgstotal, line.rcest, rcest, 2),
});

const volumes = (each: string | undefined, rcest: string): ChangedValues => ({
  rccube: measures.totalVolume(each),
  rccubetot: measures.totalVolume(each, rcest),
});

function preSave(row: Partial<Item>, item: Partial<Item>): Partial<Item> {
  const kept: PreservedValues = {};
  const completed = remcost.preSave(kept, row, item);
  if (kept.rcpacker) bb.set('lastPacker', kept.rcpacker);
  const { rcpackshortcut = '' } = kept;
  if (hasPackMethods({ rctype: item.rctype, rcpackshortcut })) bb.set('lastPackMethod', rcpackshortcut);
  const { rclot, rctag, rcno = '' } = { ...item, ...completed };
  const isRelabelled = rclot !== item.rclot || rctag !== item.rctag || rcno !== item.rcno;
  if (isRelabelled && isNewestLine(item.tableID))
    Object.assign(nextLabels, { rclot, rctag, tag: itemNumberOf({ rcno }) + 1 });
  return completed;
}

/** The line may have gone while its form was open. */
async function changeOrKeep(
  line: Remcost,
  row: Partial<Item>,
  changed: (stored: Remcost) => ChangedValues,
): Promise<unknown> {
  if (await lines.read(line.tableID)) return changeLines(line.tableID, changed);
  const answer = await restoreDeletedRow('Remcost', { ...line }, getDifferences(row, line));
  await lines.reload();
  return answer;
}

/**
 * Volumes and packing are worked out anew only when the user has touched something that they follow from: a corrected
 * description must not move the price of the job. What the form left alone is not written at all.
 */
export function createLineSaveHandlers(editing: EditSession): Saving {
  const { line } = editing;
  const isRepacked = () => Object.keys(getDifferences(editing.packing, line)).length > 0;
  const isResized = (changed: string[]) => changed.some((column) => sizes.includes(column)) || isRepacked();
  /** Dimensions give the volume when they are new, or the crate around them, unless another was typed after them. */
  const isMeasured = (changed: string[], rccube?: string) =>
    changed.includes('rccube')
      ? rccube === measures.calcVolume(measures.calcVolume(editing.measuredVolume.rccube, true))
      : changed.some((column) => dimensions.includes(column)) || isRepacked();
  /** What was counted or measured elsewhere since the opening stands, unless the user has done so here. */
  function resized(row: Partial<Item>, stored: Remcost, changed: string[]): ChangedValues {
    const isNewSize = changed.some((column) => column === 'rccube' || dimensions.includes(column)) || isRepacked();
    const rcest = (changed.includes('rcest') && row.rcest) || stored.rcest;
    const rccube = (isNewSize && row.rccube) || stored.rccube;
    return { rcest, rccube, rccubetot: measures.totalVolume(rccube, rcest) };
  }
  return {
    preSave(row, item, changed) {
      const { rccube, xpad } = item;
      const rcest = parseQuantity(row.rcest ?? line.rcest);
      const entered = { ...editing.packing, rccube, xpad, rcinstotal: line.rcinstotal, ...row, rcest };
      const own = isMeasured(changed, row.rccube) ? {} : volumes(entered.rccube, rcest);
      const completed = { ...preSave(entered, item), ...own };
      const sized = isResized(changed) ? completed : without(completed, ['rcest', 'rccube', 'rccubetot']);
      if (changed.some((column) => weights.includes(column))) return sized;
      if (!changed.includes('rcest')) return without(sized, weights);
      return isParameterOn('AutoCalcTare') ? { ...without(sized, weights), ...scaledWeights(line, rcest) } : sized;
    },
    saveOverride: (row, _, changed) =>
      changeOrKeep(line, row, (stored) => {
        const news = getDifferences(row, line);
        if (!isResized(changed)) return news;
        if (isRepacked()) Object.assign(news, applyCounts(stored, editing.storedPacking, editing.packing));
        const { rcest, rccube, rccubetot = line.rccubetot } = row;
        const isCurrent = stored.rcest === line.rcest && stored.rccube === line.rccube;
        const figures = isCurrent ? { rcest, rccube, rccubetot } : resized(row, stored, changed);
        const before = { ...stored, ...editing.valuesAtCount };
        // They follow a colleague's count already.
        if (!changed.includes('rcest')) before.rcest = stored.rcest;
        return repackEdited({ ...news, ...figures }, before);
      }),
  };
}

/** The totals of a product or an item follow from what one piece has. */
function withTotals(news: ChangedValues, stored: Remcost): ChangedValues {
  const line = { ...stored, ...news };
  return {
    ...news,
    ...((news.rclbs ?? news.rckgs) !== undefined && totalWeightsOf(line)),
    ...(news.rccube !== undefined &&
      repackEdited({ rccube: line.rccube, rccubetot: measures.totalVolume(line.rccube, line.rcest) }, stored)),
  };
}

export const createAssetSaveHandlers = (editing: EditSession, mark?: ChangedValues): Saving => ({
  saveOverride(row) {
    const news = { ...getDifferences({ ...editing.measuredVolume, ...row }, editing.line), ...mark };
    return changeOrKeep(editing.line, news, (stored) => withTotals(news, stored));
  },
});

/** What was written behind the text that the form showed; of a text that was written anew, all of it. */
const added = (text: string, shown: string): string =>
  text.startsWith(shown) ? text.slice(shown.length).replace(/^[\s,]+/, '') : text;

/**
 * Each line keeps all that the user has not touched, and the damage that the form did not show. Materials are stored when
 * they are counted.
 */
export const createMultiLineSaveHandlers = ({ ids, line, pickedColumns }: EditSession): Saving => ({
  saveOverride(row, _, changed) {
    const columns = [...changed, ...pickedColumns].filter((column) => !(column in pickPackingColumns(line)));
    const news: ChangedValues = Object.fromEntries(columns.map((column) => [column, row[column]]));
    const { rccondition } = news;
    if (rccondition === undefined) return changeLines(ids, () => news);
    const beside = { ...news, rccondition: added(rccondition, line.rccondition) };
    return changeLines(ids, (stored) => (stored.rccondition === line.rccondition ? news : addToNotes(stored, beside)));
  },
});
