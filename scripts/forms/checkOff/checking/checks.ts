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
import { reloadItems, stateForCheck, updateStateAndTiles } from '../state/lines';
import { checkOffSettings, checkOffState, shownDiaryEntryId } from '../state/screen';
import { type CheckFormValues, checkFormFields } from './checkForm';

/** What the crew has entered in the form of a check. `checkType` is the name of the check, such as "Loading". */
type EnteredValues = Partial<CheckFormValues>;

interface SelectedCheck {
  /** The number of the check, from 1. */
  number: number;
  /** The person and the location, if the crew has entered them. */
  changes: EnteredValues;
  /** Whether the person and the location are also saved for items that were found already. */
  includesFoundItems: boolean;
}

/**
 * Saves the names of the job's inventory checks, such as "Loading", and selects one of the checks. `changes` are the
 * person and the location that the crew has entered for this check. They are saved in the items. `includesFoundItems`
 * decides whether this also changes items that were found (ticked) in this check already.
 */
async function setType(
  checkNames: readonly string[],
  { number: checkNumber, changes, includesFoundItems }: SelectedCheck,
): Promise<void> {
  const location = changes.checkLocation?.toUpperCase();
  await remcost.saveCheckNames(checkNames.join(','), current.removal.rnumber, {
    checkNumber: checkNumber,
    location,
    person: changes.checkBy,
    entryId: shownDiaryEntryId(),
    skipsFoundItems: !includesFoundItems,
  });
  checkOffState.checkNames = checkNames; // the state of the page
  await reloadItems(); // reads the items again, into `checkOffData`
  updateStateAndTiles({ ...stateForCheck(checkNumber), ...(location && { location }) });
}

/**
 * Adds an inventory check with the entered name. If the job has a check with this name already, the crew continues it,
 * perhaps at another location. Items that were found before stay where they were found.
 */
function saveNewCheck(entered: EnteredValues): Promise<void> {
  const name = entered.checkType?.trim() ?? '';
  const { checkNames: existingNames } = checkOffState;
  const checkNames = existingNames.includes(name) ? existingNames : [...existingNames, name];
  return setType(checkNames, {
    number: checkNames.indexOf(name) + 1,
    changes: entered,
    includesFoundItems: false,
  });
}

/** Returns the reason why no inventory check can be added at the moment, or undefined if the crew can add one. */
function findReasonNotToAdd(): string | undefined {
  if (checkSummaries.value.length >= MAX_CHECKS) return 'You have reached a limit of 10 checks';
  if (checkOffSettings.hasCheckPerDiaryEntry()) return 'Single Check Off Per Diary Enabled';
  return checkOffData.items.length ? undefined : 'A check is kept with its items. Please add the items first.';
}

/** Opens the form in which the crew adds an inventory check, such as "Loading". Returns whether they have saved it. */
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

/** Whether the crew has to add an inventory check before they can tick items. */
export const needsFirstCheck = (): boolean =>
  !checkOffSettings.hasCheckPerDiaryEntry() && !checkOffState.checkNames.length;

/**
 * Asks the crew to add the job's first inventory check, because items can't be ticked without a check. Returns whether
 * they have added it. If several labels are scanned in a row, the crew is asked only once.
 */
export const addFirstCheck = shareRunningCall(async (): Promise<boolean> => {
  const text = 'You need to Add a Check Type before checking off items';
  await currentVisit().throwIfEnded(message.alert(text, { title: 'No Check Type' }));
  return addCheck();
});

/**
 * Selects the inventory check whose row the user has tapped in the summary. If each diary entry has its own check, this
 * selects the entry, unless the page was opened for a certain entry.
 */
export function selectType({ checkIndex, checkDiary: entryId }: CheckSummary): void {
  if (!checkOffSettings.hasCheckPerDiaryEntry()) updateStateAndTiles({ checkIndex, ...stateForCheck(checkIndex) });
  else updateStateAndTiles({ checkIndex, tappedDiaryEntryId: shownDiaryEntryId() ? '' : entryId });
}

/**
 * Returns the current number of an inventory check. The number may have changed while the form of the check was open,
 * because a sync can add and remove checks.
 */
function findCheckNumber({ checkIndex: previousNumber, checkType: name }: CheckSummary): number {
  const { checkNames } = checkOffState;
  const hasSameNumber = checkNames[previousNumber - 1] === name;
  const checkNumber = hasSameNumber ? previousNumber : checkNames.indexOf(name) + 1;
  if (!checkNumber) throw new UserFacingError('The check is no longer there.');
  return checkNumber;
}

/**
 * Saves what the user has changed in the form of an inventory check. A new person or location is a correction, so it is
 * also saved for items that were found already.
 */
async function saveEditedCheck(
  check: CheckSummary,
  entered: EnteredValues,
  changedColumns: (keyof CheckFormValues)[],
): Promise<void> {
  const checkNumber = findCheckNumber(check);
  // `checkType` is the name of the check, such as "Loading".
  const newName = entered.checkType?.trim() ?? check.checkType;
  const changes = Object.fromEntries(changedColumns.map((column) => [column, entered[column]]));
  const newNames = checkOffState.checkNames.with(checkNumber - 1, newName);
  await setType(newNames, { number: checkNumber, changes, includesFoundItems: true });
  // The locations that the items had before the check are stored under its name.
  previousLocations.rename(checkOffData.items, check.checkType, newName);
}

/**
 * Saves the form of an inventory check that belongs to a single diary entry: the person and the location. Items that
 * were found in this check get the new location, unless they were moved since.
 */
async function saveEntryCheck(
  check: CheckSummary,
  { checkBy = '', checkLocation: enteredLocation = '' }: EnteredValues,
): Promise<void> {
  const newLocation = enteredLocation.toUpperCase();
  const oldLocation = check.checkLocation;
  // `editClaimEntity` saves the person and the location in these rows. It changes the objects, so it gets copies.
  const entryResults = checkOffData.diaryEntryResults
    .filter(({ clcredid: entryId }) => entryId === check.checkDiary)
    .map((resultRow) => ({ ...resultRow }));
  await claimentity.editClaimEntity(entryResults, { checkBy, checkLocation: newLocation });
  const foundItemIds = new Set(
    entryResults.flatMap(({ clcustid: itemId, clcheckedoff: result }) => (result === 'Y' ? itemId : [])),
  );
  const itemsAtOldLocation = checkOffData.items.filter(
    ({ riid: itemId, rclocation: location }) => foundItemIds.has(itemId) && location === oldLocation,
  );
  if (newLocation !== oldLocation)
    await remcost.save(itemsAtOldLocation.map(({ tableID }) => ({ tableID, rclocation: newLocation })));
  await reloadItems();
}

/**
 * Asks the user whether to delete an inventory check with all its ticks. Returns the function that deletes the check,
 * or undefined if the user declines. If the page shows only the items of one diary entry, a check with ticks of other
 * entries can't be deleted.
 */
async function confirmCheckDeletion(check: CheckSummary): Promise<ConfirmedAction> {
  const jobNumber = current.removal.rnumber;
  if (await remcost.hasResultsAtOtherAppointments(jobNumber, findCheckNumber(check), shownDiaryEntryId()))
    return void message.alert('Other visits have checked off pieces in it. They would lose their ticks.');
  const subject = `${check.checkIndex}. ${translate(check.checkType)}`;
  const question = 'Are you sure you want to delete this Type?';
  if (!(await message.askYesNo(question, { title: 'Delete Type?', danger: true, subject }))) return undefined;
  return async () => {
    // Read the number and the names only now, because a sync may have changed them while the question was open.
    const checkNumber = findCheckNumber(check);
    const { checkNames } = checkOffState;
    await spinner.showDuring(() =>
      remcost.deleteCheck(checkNames, current.removal.rnumber, checkNumber, shownDiaryEntryId()),
    );
    checkOffState.checkNames = checkNames.toSpliced(checkNumber - 1, 1);
    await reloadItems();
    updateStateAndTiles(stateForCheck(checkOffState.checkNames.length || 1));
  };
}

/**
 * Opens the form of an inventory check after a long press on its row in the summary. If items were already found at the
 * check's location, the location and the person who checks can't be changed any more. `checkIndex` is the number of the
 * check, from 1.
 */
export function editCheck(check: CheckSummary): Promise<unknown> {
  const { result: resultColumn, location: locationColumn } = columnsOfCheck(check.checkIndex);
  const hasFoundItems = checkOffData.items.some((item) => item[resultColumn] === 'Y' && item[locationColumn]);
  const isLocked = !checkOffSettings.hasCheckPerDiaryEntry() && hasFoundItems;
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
