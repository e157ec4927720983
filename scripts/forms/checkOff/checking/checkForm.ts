import type { Fields } from '#core/toolkit/editor/dynamicModal';
import { location } from '#core/toolkit/lookup/location';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { translate } from '#session/language/translation';
import { checkOffSettings, checkOffState } from '../state/screen';

export type CheckFormValues = Pick<CheckSummary, 'checkType' | 'checkBy' | 'checkDate' | 'checkLocation'> & {
  checkDateiso: string;
};

/**
 * The names of a job's checks are stored as one list, such as "Loading,Delivery", and the position in the list
 * identifies a check. So a name must not contain a comma or occur twice. A new check may have an existing name, because
 * this selects the existing check.
 */
function findNameError(name: string, editedCheck?: CheckSummary): string {
  if (!name) return translate('%1 is required', translate('Type'));
  if (checkOffSettings.hasCheckPerDiaryEntry()) return '';
  if (name.includes(',')) return 'The name of a check must not contain a comma.';
  const isRenamed = editedCheck && name !== editedCheck.checkType;
  return isRenamed && checkOffState.checkNames.includes(name) ? 'Another check has this name already.' : '';
}

/** With `isLocked`, the location and the person can't be changed, because items were already found at this location. */
export const checkFormFields = (editedCheck?: CheckSummary, isLocked = false): Fields<CheckFormValues> => [
  {
    text: 'Type',
    value: 'checkType',
    group: 'Details',
    // If each diary entry has its own check, the check is named after the entry.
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
