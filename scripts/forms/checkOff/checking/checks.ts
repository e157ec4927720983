import { type ConfirmedAction, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { currentVisit } from '#core/view/pages/visit';
import { columnsOfCheck, MAX_CHECKS } from '#records/items/checks/checkColumns';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { previousLocations } from '#records/items/checks/previousLocations';
import { remcost } from '#records/items/remcost';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { UserFacingError } from '#session/userFacingError';
import { shareRunningCall } from '#values/queue';
import { checkOffData } from '../state/checkResults';
import { checkOffSummary } from '../state/counts';
import { reloadLines, stateForCheck, updateScreen } from '../state/lines';
import { checkOffSettings, checkOffState, scopeEntryId } from '../state/screen';
import { type CheckFormValues, checkFormFields } from './checkForm';

type Entered = Partial<CheckFormValues>;

/**
 * Writes the names onto all lines, with who and where if they are given, and makes check `num` the one at work. What it
 * has found before follows only when the check is corrected: whoever goes on with it elsewhere moves nothing.
 */
async function setType(names: readonly string[], num: number, entered: Entered, corrects = false): Promise<void> {
  const location = entered.checkLocation?.toUpperCase();
  const place = { num, location, by: entered.checkBy, entry: scopeEntryId(), stays: !corrects };
  await remcost.saveCheckNames(names.join(','), current.removal.rnumber, place);
  checkOffState.checkNames = names;
  await reloadLines();
  updateScreen({ ...stateForCheck(num), ...(location && { location }) });
}

/** A name that is there already makes its check the one at work. */
function addType(entered: Entered): Promise<void> {
  const name = entered.checkType?.trim() ?? '';
  const names = checkOffState.checkNames.includes(name)
    ? checkOffState.checkNames
    : [...checkOffState.checkNames, name];
  return setType(names, names.indexOf(name) + 1, entered);
}

function whyNoMore(): string | undefined {
  if (checkOffSummary.value.length >= MAX_CHECKS) return 'You have reached a limit of 10 checks';
  if (checkOffSettings.isPerEntry()) return 'Single Check Off Per Diary Enabled';
  return checkOffData.lines.length ? undefined : 'A check is kept with its items. Please add the items first.';
}

/** Answers whether a check was named. */
export async function addCheck(): Promise<boolean> {
  const refusal = whyNoMore();
  if (refusal) {
    await message.alert(refusal);
    return false;
  }
  const named = await dynamicModal.open<CheckFormValues>({
    title: 'Add Check Off Type',
    item: { checkType: '', checkBy: current.user.ccode, checkDateiso: dates.toIso(), checkLocation: '' },
    values: checkFormFields(),
    saveOverride: addType,
  });
  return !!named;
}

export const needsFirstCheck = (): boolean => !checkOffSettings.isPerEntry() && !checkOffState.checkNames.length;

/** Asks for the job's first check, once for a burst of scans. Answers whether there is one now. */
export const addFirstCheck = shareRunningCall(async (): Promise<boolean> => {
  const text = 'You need to Add a Check Type before checking off items';
  await currentVisit().throwIfEnded(message.alert(text, { title: 'No Check Type' }));
  return addCheck();
});

/** A tap on a row of the summary. */
export function selectType({ checkIndex, checkDiary }: CheckSummary): void {
  if (!checkOffSettings.isPerEntry()) updateScreen({ checkIndex, ...stateForCheck(checkIndex) });
  else updateScreen({ checkIndex, tappedEntryId: scopeEntryId() ? '' : checkDiary });
}

/** News from the office may have moved the check while its form was open. */
function numberOf({ checkIndex, checkType }: CheckSummary): number {
  const num =
    checkOffState.checkNames[checkIndex - 1] === checkType
      ? checkIndex
      : checkOffState.checkNames.indexOf(checkType) + 1;
  if (!num) throw new UserFacingError('The check is no longer there.');
  return num;
}

async function saveType(check: CheckSummary, entered: Entered, changed: (keyof CheckFormValues)[]): Promise<void> {
  const num = numberOf(check);
  const name = entered.checkType?.trim() ?? check.checkType;
  const changes = Object.fromEntries(changed.map((column) => [column, entered[column]]));
  await setType(checkOffState.checkNames.with(num - 1, name), num, changes, true);
  previousLocations.rename(checkOffData.lines, check.checkType, name);
}

async function saveVisit(check: CheckSummary, { checkBy = '', checkLocation: typed = '' }: Entered): Promise<void> {
  const checkLocation = typed.toUpperCase();
  const rows = checkOffData.entryTicks
    .filter(({ clcredid }) => clcredid === check.checkDiary)
    .map((row) => ({ ...row }));
  await claimentity.editClaimEntity(rows, { checkBy, checkLocation });
  // What was found there is where the check was, unless it has been taken elsewhere since.
  const found = new Set(rows.flatMap(({ clcustid, clcheckedoff }) => (clcheckedoff === 'Y' ? clcustid : [])));
  const there = checkOffData.lines.filter(
    ({ riid, rclocation }) => found.has(riid) && rclocation === check.checkLocation,
  );
  if (checkLocation !== check.checkLocation)
    await remcost.save(there.map(({ tableID }) => ({ tableID, rclocation: checkLocation })));
  await reloadLines();
}

async function deleteType(check: CheckSummary): Promise<ConfirmedAction> {
  if (await remcost.hasResultsOfOtherEntries(current.removal.rnumber, numberOf(check), scopeEntryId()))
    return void message.alert('Other visits have checked off pieces in it. They would lose their ticks.');
  const about = `${check.checkIndex}. ${translate(check.checkType)}`;
  const question = 'Are you sure you want to delete this Type?';
  if (!(await message.askYesNo(question, { title: 'Delete Type?', danger: true, subject: about }))) return undefined;
  return async () => {
    // As they are after the question; news that come while the check goes are read with the lines.
    const [num, { checkNames }] = [numberOf(check), checkOffState];
    await spinner.showDuring(() => remcost.deleteCheck(checkNames, current.removal.rnumber, num, scopeEntryId()));
    checkOffState.checkNames = checkNames.toSpliced(num - 1, 1);
    await reloadLines();
    updateScreen(stateForCheck(checkOffState.checkNames.length || 1));
  };
}

/** A long press on a row of the summary. */
export function editType(check: CheckSummary): Promise<unknown> {
  const { result, location } = columnsOfCheck(check.checkIndex);
  const isSettled =
    !checkOffSettings.isPerEntry() && checkOffData.lines.some((line) => line[result] === 'Y' && line[location]);
  return dynamicModal.open<CheckFormValues>({
    title: `${translate('Edit Type')}: ${check.checkIndex}. ${check.checkType}`,
    item: { ...check, checkDateiso: check.checkDateISO },
    values: checkFormFields(check, isSettled),
    saveOverride: (row, _, changed) =>
      checkOffSettings.isPerEntry() ? saveVisit(check, row) : saveType(check, row, changed),
    deleteOverride: checkOffSettings.isPerEntry() ? undefined : () => deleteType(check),
  });
}
