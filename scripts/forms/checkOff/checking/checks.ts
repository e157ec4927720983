import { type Agreed, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/layers/message';
import { spinner } from '#core/view/layers/spinner';
import { currentVisit } from '#core/view/pages/visit';
import { MOST_CHECKS, markColumns } from '#records/items/checks/checkColumns';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { placesBefore } from '#records/items/checks/placesBefore';
import { remcost } from '#records/items/remcost';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { Refusal } from '#session/refusal';
import { shared } from '#values/turns';
import { summary } from '../state/counts';
import { checkAt, get, narrow } from '../state/lines';
import { stock } from '../state/marks';
import { scopeEntry, screen, uses } from '../state/screen';
import { type CheckEntries, checkFields } from './checkForm';

type Entered = Partial<CheckEntries>;

/**
 * Writes the names onto all lines, with who and where if they are given, and makes check `num` the one at work. What it
 * has found before follows only when the check is corrected: whoever goes on with it elsewhere moves nothing.
 */
async function setType(names: readonly string[], num: number, entered: Entered, corrects = false): Promise<void> {
  const location = entered.checkLocation?.toUpperCase();
  const place = { num, location, by: entered.checkBy, entry: scopeEntry(), stays: !corrects };
  await remcost.nameChecks(names.join(','), current.removal.rnumber, place);
  screen.names = names;
  await get();
  narrow({ ...checkAt(num), ...(location && { location }) });
}

/** A name that is there already makes its check the one at work. */
function addType(entered: Entered): Promise<void> {
  const name = entered.checkType?.trim() ?? '';
  const names = screen.names.includes(name) ? screen.names : [...screen.names, name];
  return setType(names, names.indexOf(name) + 1, entered);
}

function whyNoMore(): string | undefined {
  if (summary.value.length >= MOST_CHECKS) return 'You have reached a limit of 10 checks';
  if (uses.visits()) return 'Single Check Off Per Diary Enabled';
  return stock.lines.length ? undefined : 'A check is kept with its items. Please add the items first.';
}

/** Answers whether a check was named. */
export async function add(): Promise<boolean> {
  const refusal = whyNoMore();
  if (refusal) {
    await message.alert(refusal);
    return false;
  }
  const named = await dynamicModal.open<CheckEntries>({
    title: 'Add Check Off Type',
    item: { checkType: '', checkBy: current.user.ccode, checkDateiso: dates.toIso(), checkLocation: '' },
    values: checkFields(),
    saveOverride: addType,
  });
  return !!named;
}

export const lacksCheck = (): boolean => !uses.visits() && !screen.names.length;

/** Asks for the job's first check, once for a burst of scans. Answers whether there is one now. */
export const addFirst = shared(async (): Promise<boolean> => {
  const text = 'You need to Add a Check Type before checking off items';
  await currentVisit().keep(message.alert(text, { title: 'No Check Type' }));
  return add();
});

/** A tap on a row of the summary. */
export function selectType({ checkIndex, checkDiary }: CheckSummary): void {
  if (!uses.visits()) narrow({ checkIndex, ...checkAt(checkIndex) });
  else narrow({ checkIndex, chosenDiary: scopeEntry() ? '' : checkDiary });
}

/** News from the office may have moved the check while its form was open. */
function numberOf({ checkIndex, checkType }: CheckSummary): number {
  const num = screen.names[checkIndex - 1] === checkType ? checkIndex : screen.names.indexOf(checkType) + 1;
  if (!num) throw new Refusal('The check is no longer there.');
  return num;
}

async function saveType(check: CheckSummary, entered: Entered, changed: (keyof CheckEntries)[]): Promise<void> {
  const num = numberOf(check);
  const name = entered.checkType?.trim() ?? check.checkType;
  const changes = Object.fromEntries(changed.map((column) => [column, entered[column]]));
  await setType(screen.names.with(num - 1, name), num, changes, true);
  placesBefore.rename(stock.lines, check.checkType, name);
}

async function saveVisit(check: CheckSummary, { checkBy = '', checkLocation: typed = '' }: Entered): Promise<void> {
  const checkLocation = typed.toUpperCase();
  const rows = stock.visits.filter(({ clcredid }) => clcredid === check.checkDiary).map((row) => ({ ...row }));
  await claimentity.editClaimEntity(rows, { checkBy, checkLocation });
  // What was found there is where the check was, unless it has been taken elsewhere since.
  const found = new Set(rows.flatMap(({ clcustid, clcheckedoff }) => (clcheckedoff === 'Y' ? clcustid : [])));
  const there = stock.lines.filter(({ riid, rclocation }) => found.has(riid) && rclocation === check.checkLocation);
  if (checkLocation !== check.checkLocation)
    await remcost.save(there.map(({ tableID }) => ({ tableID, rclocation: checkLocation })));
  await get();
}

async function deleteType(check: CheckSummary): Promise<Agreed> {
  if (await remcost.isCheckOfOthers(current.removal.rnumber, numberOf(check), scopeEntry()))
    return void message.alert('Other visits have checked off pieces in it. They would lose their ticks.');
  const about = `${check.checkIndex}. ${translate(check.checkType)}`;
  const question = 'Are you sure you want to delete this Type?';
  if (!(await message.agrees(question, { title: 'Delete Type?', danger: true, about }))) return undefined;
  return async () => {
    // As they are after the question; news that come while the check goes are read with the lines.
    const [num, { names }] = [numberOf(check), screen];
    await spinner.during(() => remcost.deleteCheckType(names, current.removal.rnumber, num, scopeEntry()));
    screen.names = names.toSpliced(num - 1, 1);
    await get();
    narrow(checkAt(screen.names.length || 1));
  };
}

/** A long press on a row of the summary. */
export function editType(check: CheckSummary): Promise<unknown> {
  const { off, location } = markColumns(check.checkIndex);
  const isSettled = !uses.visits() && stock.lines.some((line) => line[off] === 'Y' && line[location]);
  return dynamicModal.open<CheckEntries>({
    title: `${translate('Edit Type')}: ${check.checkIndex}. ${check.checkType}`,
    item: { ...check, checkDateiso: check.checkDateISO },
    values: checkFields(check, isSettled),
    saveOverride: (row, _, changed) => (uses.visits() ? saveVisit(check, row) : saveType(check, row, changed)),
    deleteOverride: uses.visits() ? undefined : () => deleteType(check),
  });
}
