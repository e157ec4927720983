import type { Fields } from '#core/toolkit/editor/dynamicModal';
import { location } from '#core/toolkit/lookup/location';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { translate } from '#session/language/translation';
import { checkOffSettings, checkOffState } from '../state/screen';

export type CheckFormValues = Pick<CheckSummary, 'checkType' | 'checkBy' | 'checkDate' | 'checkLocation'> & {
  checkDateiso: string;
};

/** Marks go by their position in a list with commas: a name must be one entry of it, and only one. */
function nameProblem(name: string, edited?: CheckSummary): string {
  if (!name) return translate('%1 is required', translate('Type'));
  if (checkOffSettings.isPerEntry()) return '';
  if (name.includes(',')) return 'The name of a check must not contain a comma.';
  const isTaken = edited && name !== edited.checkType && checkOffState.checkNames.includes(name);
  return isTaken ? 'Another check has this name already.' : '';
}

/** Who checks and where is settled once a piece was checked off there. */
export const checkFormFields = (edited?: CheckSummary, isSettled = false): Fields<CheckFormValues> => [
  {
    text: 'Type',
    value: 'checkType',
    group: 'Details',
    // A diary entry's check is called after its entry.
    ...(checkOffSettings.isPerEntry()
      ? { disabled: true }
      : { lookup: { filter: 'Inv Checklist', line: 'cdesc', column: 'cdesc' } }),
    validate: {
      req: true,
      func({ checkType = '' }) {
        const msg = nameProblem(checkType.trim(), edited);
        return { result: !msg, msg };
      },
    },
  },
  {
    text: 'Checked By',
    value: 'checkBy',
    disabled: isSettled,
    lookup: isSettled ? undefined : { filter: 'Payemp', column: 'ccode' },
  },
  { text: 'Date', value: 'checkDate', type: 'date' },
  {
    text: 'Location',
    value: 'checkLocation',
    disabled: isSettled,
    barcode: !isSettled,
    lookup: isSettled ? undefined : { filter: 'Location', line: 'ccode', sort: 'ccode', column: 'ccode' },
    validate: {
      func: async ({ checkLocation }) => ({
        result: !checkOffSettings.isPerEntry() || !checkLocation || (await location.isKnown(checkLocation)),
        msg: 'Invalid Location Entered',
      }),
    },
  },
];
