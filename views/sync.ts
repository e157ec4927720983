/*
 * Draws the sync page: commands at the top, the list of changes on the left, filters and logout on
 * the right. The rows come from `syncRows`, while `syncListState.pending` tells separately whether
 * changes are waiting. The filter fields write directly into `syncFormState`, which is also where
 * they read their values.
 */
import '#styles/core/sync.css';
import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { dateInput, textInput } from '#core/view/controls/inputs';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { syncForm, syncFormState } from '#forms/sync/syncForm';
import { syncListState, syncRows } from '#forms/sync/syncList';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import * as syncListTemplate from '#templates/sync/syncListTemplate';

/**
 * Returns a setter for one field. `createFilterSetter('number')('123456A')` changes only `number`
 * and leaves both dates as they are. The value is stored as it comes, without a check.
 */
const createFilterSetter = (name: 'start' | 'end' | 'number') => (value: string) =>
  Object.assign(syncFormState, { [name]: value });

/** These fields limit what "Receive" downloads, not what the page lists. */
const filterArea = () => html`
  <section class="card syncFilters">
    <h2>${translate('Sync Filters')}</h2>
    <div>
      ${dateInput({ id: 'dateFrom', label: 'Date From:', value: syncFormState.start, onChange: createFilterSetter('start') })}
      ${dateInput({ id: 'dateTo', label: 'Date To:', value: syncFormState.end, onChange: createFilterSetter('end') })}
      ${textInput({ id: 'jobNumber', label: 'Job Number:', placeholder: '123456A', noAutocorrect: true, value: syncFormState.number, onChange: createFilterSetter('number') })}
    </div>
  </section>`;

const emptyNotice = () => html`
  <section class="card done syncEmpty">
    <h2 class="state">${icon('finished')}${translate('Nothing to Sync')}</h2>
    <p>${translate('The sync list is empty.')}</p>
  </section>`;

function logoutButton() {
  const hasPendingChanges = syncListState.pending.length > 0;
  // Both conditions must hold. With three pending changes and the setting 'No', the button warns
  // that they will be abandoned. With no pending changes, or with another value of the setting, it
  // is a plain "Logout".
  const needsWarning = hasPendingChanges && getSetting('AllowDataSharing').value === 'No';
  const text = needsWarning ? 'Abandon all changes and Logout' : 'Logout';
  return button({ text, icon: 'logout', danger: needsWarning, run: syncForm.abandonSyncLogout }, 'wide');
}

export default page(syncForm, { title: 'Sync', forceTitle: true }, () => {
  const hasPendingChanges = syncListState.pending.length > 0;
  // The notice must wait for `isLoaded`, because a list that is still loading also has no rows. It
  // also needs `pending` to be empty, or it would deny changes that the list just doesn't show.
  const isEmpty = syncRows.isLoaded && !syncRows.rows.length && !hasPendingChanges;
  // The list can be empty although changes are pending, because the user can limit it to one group.
  const emptyText = hasPendingChanges ? 'Nothing of this type is waiting.' : '';
  // Only the exact value 'No' hides the filters, so they also appear for any other value.
  return html`
    ${toolbar(syncForm.commands)}
    <div class="columns">
      <div>
        ${isEmpty ? emptyNotice() : nothing}
        ${list('syncList', { rows: syncRows, template: syncListTemplate, onTap: syncForm.open, emptyText })}
      </div>
      <div>
        ${getSetting('ShowSyncFilters').record.cvalue === 'No' ? nothing : filterArea()}
        ${syncFormState.allowAbandon ? logoutButton() : nothing}
      </div>
    </div>`;
});
