import type { Fields } from '#core/toolkit/editor/dynamicModal';
import { location } from '#core/toolkit/lookup/location';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { translate } from '#session/language/translation';
import { checkOffSettings, checkOffState } from '../state/screen';

export type CheckFormValues = Pick<CheckSummary, 'checkType' | 'checkBy' | 'checkDate' | 'checkLocation'> & {
  checkDateiso: string;
};

/**
 * Returns what is wrong with the name of a check, or an empty text. The names are stored as one list with commas, and
 * results belong to a check by its position in that list. So a name must not contain a comma or occur twice. Adding a
 * check with an existing name is allowed, because that only selects the existing check.
 */
function findNameError(name: string, editedCheck?: CheckSummary): string {
  if (!name) return translate('%1 is required', translate('Type'));
  if (checkOffSettings.hasCheckPerDiaryEntry()) return '';
  if (name.includes(',')) return 'The name of a check must not contain a comma.';
  const isTaken = editedCheck && name !== editedCheck.checkType && checkOffState.checkNames.includes(name);
  return isTaken ? 'Another check has this name already.' : '';
}

/**
 * Returns the fields of the form in which the crew adds or edits a check, such as "Loading". If the check has already
 * found items at a location, `isLocked` is true: then the location and the person who checks can no longer be changed.
 */
export const checkFormFields = (editedCheck?: CheckSummary, isLocked = false): Fields<CheckFormValues> => [
  {
    text: 'Type',
    value: 'checkType',
    group: 'Details',
    // If each diary entry is a check of its own, the check is named after its entry.
    ...(checkOffSettings.hasCheckPerDiaryEntry()
      ? { disabled: true }
      : { lookup: { filter: 'Inv Checklist', line: 'cdesc', column: 'cdesc' } }),
    validate: {
      req: true,
      func({ checkType = '' }) {
        const msg = findNameError(checkType.trim(), editedCheck);
        return { result: !msg, msg };
      },
    },
  },
  {
    text: 'Checked By',
    value: 'checkBy',
    disabled: isLocked,
    lookup: isLocked ? undefined : { filter: 'Payemp', column: 'ccode' },
  },
  { text: 'Date', value: 'checkDate', type: 'date' },
  {
    text: 'Location',
    value: 'checkLocation',
    disabled: isLocked,
    barcode: !isLocked,
    lookup: isLocked ? undefined : { filter: 'Location', line: 'ccode', sort: 'ccode', column: 'ccode' },
    validate: {
      func: async ({ checkLocation }) => ({
        result: !checkOffSettings.hasCheckPerDiaryEntry() || !checkLocation || (await location.isKnown(checkLocation)),
        msg: 'Invalid Location Entered',
      }),
    },
  },
];
