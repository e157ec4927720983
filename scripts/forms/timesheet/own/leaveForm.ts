/*
 * Lists the working hours of the user, with the latest day first, and opens a form about leave
 * that refers them to the office. The list and the form are independent: nothing entered in the
 * form reaches the lines, so `add` doesn't load them again. `show` fills the list and `hide`
 * empties it.
 */
import { html } from 'lit';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { DataSource } from '#core/view/lists/dataSource';
import type { JobLine } from '#database/rows';
import { readCrewLines } from '#records/items/crewLines';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { employeeField } from './expenseForm';

const lines = new DataSource<JobLine>({ sort: [{ by: 'rcdateiso', descending: true }] });

/** The form can't be saved, because the server doesn't accept requests for leave. */
const openLeaveForm = () =>
  dynamicModal.open<JobLine>({
    title: 'Request Leave',
    item: { rcno: current.user.cdesc, rcdesc: 'Annual Leave' },
    buttons: { save: false },
    values: [
      {
        noLabel: true,
        content: () =>
          html`<p class="empty">${translate('Leave cannot be requested from this device. Please ask the office.')}</p>`,
      },
      employeeField,
      {
        text: 'Leave Type',
        value: 'rcdesc',
        disabled: true,
        lookup: { filter: 'Leave', column: 'cdesc', line: 'cdesc' },
      },
      { text: 'Date From', value: 'rcfromdate', type: 'date' },
      { text: 'Date To', value: 'rctodate', type: 'date' },
      { text: 'Comments', type: 'area' },
    ],
  });

/** The page lists the user's own working hours of all days and jobs. */
export const leaveForm = {
  lines,
  add: openLeaveForm,
  // The ID is read at each call and not once when the module loads, so the list belongs to whoever
  // is the current user when the page is shown.
  show: () => lines.load(readCrewLines({ type: 'Labour', inid: current.user.inid })),
  hide: (): void => lines.clear(),
};
