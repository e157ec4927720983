import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { maximumOf } from '#core/view/dialogs/limits';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { omitBlank } from '#records/base/filter';
import { codeFilter } from '#records/codes/codeFilters';
import { isNumberUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper, ItemSource } from '#records/items/adding/itemRequest';
import { ITEM_WITHOUT_DESCRIPTION, UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { checkOffData } from '../state/checkResults';
import { reloadAndUpdateTotals } from '../state/lines';
import { checkOffSettings, checkOffState, shownDiaryEntryId } from '../state/screen';

const HIGHEST_NUMBER = 999_999_999;

/** Adds items to the inventory of the current job and shows them on the check-off page. Returns their row IDs. */
export async function addItems(sources: readonly ItemSource[], request: InventoryAddWrapper = {}): Promise<number[]> {
  const jobNumber = current.removal.rnumber;
  // If each diary entry has its own check, items without an entry are listed at all entries.
  const belongsToAllEntries = checkOffSettings.hasCheckPerDiaryEntry() && !checkOffState.isFineArt;
  const entryId = belongsToAllEntries ? '' : shownDiaryEntryId();
  const items = sources.map((source) => ({ ctype: 'Furniture', ...source }));
  const ids = await remcost.add({ items, rp: jobNumber, ddid: entryId, invent: 'Y', ...request });
  await reloadAndUpdateTotals();
  return ids;
}

/**
 * Returns the columns with which the first item of a job takes over the volume of the whole job. Otherwise the job
 * would lose its volume, because the server replaces it by the sum of the items. If the job has items already, returns
 * no columns. Placeholders for unknown labels don't count as items.
 */
async function readVolumeToPreserve(jobNumber: string): Promise<ItemSource> {
  const isKnownItem = [{ name: 'rcdesc', op: 'neq', val: UNKNOWN_ITEM }] as const;
  const existingItems = await remcost.get(
    { rp: jobNumber, type: 'Furniture', estAct: 'A', conditions: isKnownItem },
    { fields: ['tableID'], limit: 1 },
  );
  const { rmeters: jobVolume } = current.removal;
  return existingItems.length
    ? {}
    : { rccube: jobVolume, rccubetot: jobVolume, rcpackdesc: 'Job volume preserved via Check off Screen.' };
}

/**
 * Adds a placeholder for a scanned label that matches no item of the job. It is an actual item ("A"), not an estimated
 * one. It gets the label, but no running number.
 */
export const addUnknownItem = (label: { rcno: string } | { rcbarcode: string }): Promise<number[]> =>
  addItems([{ cdesc: UNKNOWN_ITEM, rcactuals: 'A', ...label }]);

/**
 * Asks the user for the destination of new items, if the office has a list of destinations. Returns undefined if the
 * user cancels, and an empty text for "Blank".
 */
async function chooseDestination(): Promise<string | undefined> {
  const destinations = codeFilter('type', getBufferList('Destination')).flatMap(({ cdesc }) => cdesc || []);
  const answer = destinations.length ? await showActionSheet(destinations, 'Add Items') : '';
  return answer === 'Blank' ? '' : answer;
}

interface NumberQuestion {
  title: string;
  buttons: string;
  /** The number that is suggested in the field. */
  field: string;
}

/**
 * Asks the user for a whole number, and repeats the question until the number is within the limits. An empty answer
 * counts as 0. Returns undefined if the user cancels.
 */
async function askNumber(
  text: string,
  question: NumberQuestion,
  minimum: number,
  maximum: number,
): Promise<number | undefined> {
  const { buttonIndex, input1: answer } = await message.prompt(text, question);
  const isCancelled = buttonIndex !== 1;
  if (isCancelled) return undefined;
  const number = Number(answer);
  if (Number.isInteger(number) && number >= minimum && number <= maximum) return number;
  await message.alert('Please enter a whole number from %1 to %2.', { params: [String(minimum), String(maximum)] });
  return askNumber(text, question, minimum, maximum);
}

/**
 * Returns the item numbers that the job uses already. A setting of the office decides whether each destination has its
 * own numbers. If so, returns only the numbers for this destination.
 */
async function readUsedNumbers(destination: string): Promise<number[]> {
  const destinationFilter = !isNumberUniqueInJob() && omitBlank({ dest: destination });
  const items = await remcost.get(
    { rp: current.removal.rnumber, ...destinationFilter, estAct: 'A' },
    { fields: ['rcno'] },
  );
  return items.map(({ rcno }) => Number.parseInt(rcno, 10)).filter((number) => number <= HIGHEST_NUMBER);
}

/**
 * Adds several numbered items without a description to the job, so that the crew can tick items that nobody has listed.
 * The user chooses the destination, the first number and the quantity.
 */
export async function addBlank(): Promise<void> {
  const destination = await chooseDestination();
  if (destination === undefined) return;
  const usedNumbers = await readUsedNumbers(destination);
  const firstNumber = await askNumber(
    'Enter the Starting Number for the Items you are about to Add',
    { title: 'Set Starting Number?', buttons: 'Ok,Exit', field: String(Math.max(0, ...usedNumbers) + 1) },
    0,
    HIGHEST_NUMBER,
  );
  if (firstNumber === undefined) return;
  const quantity = await askNumber(
    'Enter Number of Items you would like to Add',
    {
      title: 'Add Checklist Items?',
      buttons: 'Ok,Cancel',
      // A job without any items probably needs all of its packages.
      field: checkOffData.items.length ? '1' : current.removal.rixpackages,
    },
    1,
    maximumOf('lines'),
  );
  if (!quantity) return;
  await spinner.showDuring(async () => {
    const volumeColumns = await readVolumeToPreserve(current.removal.rnumber);
    const items = Array.from({ length: quantity }, (_, index) => ({
      cdesc: ITEM_WITHOUT_DESCRIPTION,
      // The first item gets the volume of the whole job. Otherwise the job would lose its volume.
      ...(index === 0 && volumeColumns),
    }));
    await addItems(items, {
      dest: destination,
      estAct: 'A',
      startManual: 'Y',
      startNo: firstNumber - 1, // the new numbers start after this one
      numList: usedNumbers, // these numbers are skipped
    });
  });
}
