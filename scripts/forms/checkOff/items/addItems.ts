import { choose } from '#core/view/dialogs/actionSheet';
import { maximumOf } from '#core/view/dialogs/limits';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { omitBlank } from '#records/base/filter';
import { codeFilter } from '#records/codes/codeFilters';
import { isNumberUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper, ItemSource } from '#records/items/adding/itemRequest';
import { COUNTED_ITEM, UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { checkOffData } from '../state/checkResults';
import { reloadAndUpdateTotals } from '../state/lines';
import { checkOffSettings, checkOffState, scopeEntryId } from '../state/screen';

const HIGHEST_NUMBER = 999_999_999;

export async function addItems(sources: readonly ItemSource[], request: InventoryAddWrapper = {}): Promise<number[]> {
  const rp = current.removal.rnumber;
  const ddid = checkOffSettings.isPerEntry() && !checkOffState.isFineArt ? '' : scopeEntryId();
  const items = sources.map((item) => ({ ctype: 'Furniture', ...item }));
  const ids = await remcost.add({ items, rp, ddid, invent: 'Y', ...request });
  await reloadAndUpdateTotals();
  return ids;
}

/** The office adds up the lines: the first that the job ever gets says what the job had. A label alone says nothing. */
async function keptVolume(rp: string): Promise<ItemSource> {
  const known = [{ name: 'rcdesc', op: 'neq', val: UNKNOWN_ITEM }] as const;
  const lines = await remcost.get(
    { rp, type: 'Furniture', estAct: 'A', conditions: known },
    { fields: ['tableID'], limit: 1 },
  );
  const { rmeters } = current.removal;
  return lines.length
    ? {}
    : { rccube: rmeters, rccubetot: rmeters, rcpackdesc: 'Job volume preserved via Check off Screen.' };
}

/** The line for a code that matched nothing goes by that code alone: it takes no running number. */
export const addUnknownItem = (label: { rcno: string } | { rcbarcode: string }): Promise<number[]> =>
  addItems([{ cdesc: UNKNOWN_ITEM, rcactuals: 'A', ...label }]);

async function askDestination(): Promise<string | undefined> {
  const names = codeFilter('type', getBufferList('Destination')).flatMap(({ cdesc }) => cdesc || []);
  const answer = names.length ? await choose(names, 'Add Items') : '';
  return answer === 'Blank' ? '' : answer;
}

interface Question {
  title: string;
  buttons: string;
  field: string;
}

/** Asks until the answer is a whole number within the bounds; an empty one is 0. */
async function askNumber(text: string, question: Question, least: number, most: number): Promise<number | undefined> {
  const { buttonIndex, input1 } = await message.prompt(text, question);
  if (buttonIndex !== 1) return undefined;
  const number = Number(input1);
  if (Number.isInteger(number) && number >= least && number <= most) return number;
  await message.alert('Please enter a whole number from %1 to %2.', { params: [String(least), String(most)] });
  return askNumber(text, question, least, most);
}

async function usedNumbers(dest: string): Promise<number[]> {
  const lines = await remcost.get(
    { rp: current.removal.rnumber, ...(!isNumberUniqueInJob() && omitBlank({ dest })), estAct: 'A' },
    { fields: ['rcno'] },
  );
  return lines.map(({ rcno }) => Number.parseInt(rcno, 10)).filter((number) => number <= HIGHEST_NUMBER);
}

/** Adds a run of plain numbered lines, for goods that the inventory does not list: all of the job's, where it has none yet. */
export async function addBlank(): Promise<void> {
  const dest = await askDestination();
  if (dest === undefined) return;
  const numList = await usedNumbers(dest);
  const start = await askNumber(
    'Enter the Starting Number for the Items you are about to Add',
    { title: 'Set Starting Number?', buttons: 'Ok,Exit', field: String(Math.max(0, ...numList) + 1) },
    0,
    HIGHEST_NUMBER,
  );
  if (start === undefined) return;
  const count = await askNumber(
    'Enter Number of Items you would like to Add',
    {
      title: 'Add Checklist Items?',
      buttons: 'Ok,Cancel',
      field: checkOffData.lines.length ? '1' : current.removal.rixpackages,
    },
    1,
    maximumOf('lines'),
  );
  const request = { dest, estAct: 'A', startManual: 'Y', startNo: start - 1, numList };
  if (!count) return;
  await spinner.showDuring(async () => {
    const volume = await keptVolume(current.removal.rnumber);
    const items = Array.from({ length: count }, (_, place) => ({ cdesc: COUNTED_ITEM, ...(!place && volume) }));
    await addItems(items, request);
  });
}
