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
import { checkSummaries } from '../state/counts';
import { reloadLines, stateForCheck, updateScreen } from '../state/lines';
import { checkOffSettings, checkOffState, shownDiaryEntryId } from '../state/screen';
import { type CheckFormValues, checkFormFields } from './checkForm';

type EnteredValues = Partial<CheckFormValues>;

/**
 * Saves the names of the job's checks, such as "Loading", and selects the check with this number. If the crew has
 * entered who checks or where, that is saved for the items that the check hasn't found yet. With `isCorrection`, it is
 * saved for the found items, too. Otherwise they stay where they were found, because the crew continues the check at
 * another location.
 */
async function saveAndSelectCheck(
  checkNames: readonly string[],
  checkNumber: number,
  entered: EnteredValues,
  isCorrection = false,
): Promise<void> {
  const location = entered.checkLocation?.toUpperCase();
  await remcost.saveCheckNames(checkNames.join(','), current.removal.rnumber, {
    num: checkNumber,
    location,
    by: entered.checkBy,
    entry: shownDiaryEntryId(),
    skipsFoundItems: !isCorrection,
  });
  checkOffState.checkNames = checkNames;
  await reloadLines();
  updateScreen({ ...stateForCheck(checkNumber), ...(location && { location }) });
}

/** Adds a check with the entered name. If the job has a check with this name already, that one is selected. */
function saveNewCheck(entered: EnteredValues): Promise<void> {
  const name = entered.checkType?.trim() ?? '';
  const checkNames = checkOffState.checkNames.includes(name)
    ? checkOffState.checkNames
    : [...checkOffState.checkNames, name];
  return saveAndSelectCheck(checkNames, checkNames.indexOf(name) + 1, entered);
}

/** Returns the reason why no check can be added at the moment, or undefined if one can. */
function findReasonNotToAdd(): string | undefined {
  if (checkSummaries.value.length >= MAX_CHECKS) return 'You have reached a limit of 10 checks';
  if (checkOffSettings.hasCheckPerDiaryEntry()) return 'Single Check Off Per Diary Enabled';
  return checkOffData.lines.length ? undefined : 'A check is kept with its items. Please add the items first.';
}

/** Asks the crew for the name of a new check, such as "Loading". Returns whether they have saved one. */
export async function addCheck(): Promise<boolean> {
  const reasonNotToAdd = findReasonNotToAdd();
  if (reasonNotToAdd) {
    await message.alert(reasonNotToAdd);
    return false;
  }
  const savedForm = await dynamicModal.open<CheckFormValues>({
    title: 'Add Check Off Type',
    item: { checkType: '', checkBy: current.user.ccode, checkDateiso: dates.toIso(), checkLocation: '' },
    values: checkFormFields(),
    saveOverride: saveNewCheck,
  });
  return !!savedForm;
}

export const needsFirstCheck = (): boolean =>
  !checkOffSettings.hasCheckPerDiaryEntry() && !checkOffState.checkNames.length;

/**
 * Asks for the name of the job's first check, because items can't be ticked without one. Returns whether there is a
 * check now. If several labels are scanned in a row, they all share one question.
 */
export const addFirstCheck = shareRunningCall(async (): Promise<boolean> => {
  const text = 'You need to Add a Check Type before checking off items';
  await currentVisit().throwIfEnded(message.alert(text, { title: 'No Check Type' }));
  return addCheck();
});

/**
 * Selects the check whose row was tapped in the summary. If each diary entry is a check of its own, this selects the
 * entry, unless the page was opened for a certain entry.
 */
export function selectType({ checkIndex, checkDiary: entryId }: CheckSummary): void {
  if (!checkOffSettings.hasCheckPerDiaryEntry()) updateScreen({ checkIndex, ...stateForCheck(checkIndex) });
  else updateScreen({ checkIndex, tappedDiaryEntryId: shownDiaryEntryId() ? '' : entryId });
}

/**
 * Returns the number that a check has now. It may have changed while its form was open, because updates from the office
 * can add and remove checks.
 */
function findCheckNumber({ checkIndex, checkType: name }: CheckSummary): number {
  const checkNumber =
    checkOffState.checkNames[checkIndex - 1] === name ? checkIndex : checkOffState.checkNames.indexOf(name) + 1;
  if (!checkNumber) throw new UserFacingError('The check is no longer there.');
  return checkNumber;
}

/** Saves the columns that the user has changed in the form of a check. */
async function saveEditedCheck(
  check: CheckSummary,
  entered: EnteredValues,
  changedColumns: (keyof CheckFormValues)[],
): Promise<void> {
  const checkNumber = findCheckNumber(check);
  const newName = entered.checkType?.trim() ?? check.checkType;
  const changes = Object.fromEntries(changedColumns.map((column) => [column, entered[column]]));
  await saveAndSelectCheck(checkOffState.checkNames.with(checkNumber - 1, newName), checkNumber, changes, true);
  previousLocations.rename(checkOffData.lines, check.checkType, newName);
}

/**
 * Saves who has checked at a diary entry, and where, if each entry is a check of its own. The items that were found
 * there get the new location, unless they have been moved since.
 */
async function saveEntryCheck(
  check: CheckSummary,
  { checkBy = '', checkLocation: enteredLocation = '' }: EnteredValues,
): Promise<void> {
  const checkLocation = enteredLocation.toUpperCase();
  // Copies, because `editClaimEntity` changes the rows that it gets.
  const entryTicks = checkOffData.diaryEntryTicks
    .filter(({ clcredid: entryId }) => entryId === check.checkDiary)
    .map((tick) => ({ ...tick }));
  await claimentity.editClaimEntity(entryTicks, { checkBy, checkLocation });
  const foundItemIds = new Set(
    entryTicks.flatMap(({ clcustid: itemId, clcheckedoff: result }) => (result === 'Y' ? itemId : [])),
  );
  const itemsAtOldLocation = checkOffData.lines.filter(
    ({ riid, rclocation }) => foundItemIds.has(riid) && rclocation === check.checkLocation,
  );
  if (checkLocation !== check.checkLocation)
    await remcost.save(itemsAtOldLocation.map(({ tableID }) => ({ tableID, rclocation: checkLocation })));
  await reloadLines();
}

/**
 * Asks whether a check should be deleted with all its ticks. Returns the function that deletes it, or undefined if the
 * user declines. If the page shows only the items of one diary entry, a check with ticks of other entries can't be
 * deleted.
 */
async function confirmCheckDeletion(check: CheckSummary): Promise<ConfirmedAction> {
  if (await remcost.hasResultsAtOtherAppointments(current.removal.rnumber, findCheckNumber(check), shownDiaryEntryId()))
    return void message.alert('Other visits have checked off pieces in it. They would lose their ticks.');
  const subject = `${check.checkIndex}. ${translate(check.checkType)}`;
  const question = 'Are you sure you want to delete this Type?';
  if (!(await message.askYesNo(question, { title: 'Delete Type?', danger: true, subject }))) return undefined;
  return async () => {
    // Read the number and the names only now, because updates may have come while the question was open.
    const checkNumber = findCheckNumber(check);
    const { checkNames } = checkOffState;
    await spinner.showDuring(() =>
      remcost.deleteCheck(checkNames, current.removal.rnumber, checkNumber, shownDiaryEntryId()),
    );
    checkOffState.checkNames = checkNames.toSpliced(checkNumber - 1, 1);
    await reloadLines();
    updateScreen(stateForCheck(checkOffState.checkNames.length || 1));
  };
}

/**
 * Opens the form of a check after a long press on its row in the summary. If the check has already found items at a
 * location, the location and the person who checks are locked.
 */
export function editCheck(check: CheckSummary): Promise<unknown> {
  const { result, location } = columnsOfCheck(check.checkIndex);
  const isLocked =
    !checkOffSettings.hasCheckPerDiaryEntry() &&
    checkOffData.lines.some((line) => line[result] === 'Y' && line[location]);
  return dynamicModal.open<CheckFormValues>({
    title: `${translate('Edit Type')}: ${check.checkIndex}. ${check.checkType}`,
    item: { ...check, checkDateiso: check.checkDateISO },
    values: checkFormFields(check, isLocked),
    saveOverride: (row, _, changedColumns) =>
      checkOffSettings.hasCheckPerDiaryEntry()
        ? saveEntryCheck(check, row)
        : saveEditedCheck(check, row, changedColumns),
    deleteOverride: checkOffSettings.hasCheckPerDiaryEntry() ? undefined : () => confirmCheckDeletion(check),
  });
}
