/*
 * Draws the list of what a sync still has to send, and of old jobs that are about to leave the
 * device. The type and the number of changes of an entry decide what it shows and offers. Old jobs
 * have their own note, state and buttons, whereas other entries without changes are shown as
 * received and have no buttons. The buttons only start the work, which is done by the sync forms
 * and the media module.
 */
import { html, nothing } from 'lit';
import { media } from '#core/media/media';
import { button, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { type SyncListGroup, type SyncListRow, syncGroupLabels } from '#forms/sync/pending';
import { keepRemoveFromDeviceItem, removeRemoveFromDeviceItem, removeSyncItem } from '#forms/sync/removeItems';
import { sendRow } from '#forms/sync/sending';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

// `row`, `actions`, `expansion` and `header` are the `RowTemplate` of the list in `views/sync`.

const DELETION_NOTE =
  'Jobs with no outstanding syncs that are older than %1 days will be automatically removed from device. Jobs are still available in Brantlow. Select "Keep" if you wish to keep jobs on device.';

/**
 * `rowState` and `actions` test for this group before they look at the number of changes, since
 * old jobs are treated alike with or without changes.
 */
const OLD_JOBS = 'ZZRemoveFromDevice';

/**
 * The setting fills the "%1": with 30 the note says "older than 30 days".
 */
const deletionNote = () =>
  html`<p class="syncNote">${translate(DELETION_NOTE, getSetting('RemoveJobsFromDeviceAfterXDays').value)}</p>`;

/**
 * The cast isn't checked at run time, so `group` has to be a key of `syncGroupLabels`.
 */
export const header = (group: string) => html`
  ${translate(syncGroupLabels[group as SyncListGroup])}
  ${group === OLD_JOBS ? deletionNote() : nothing}`;

function rowState({ synctype: group, syncchanges: changeCount, warning }: SyncListRow) {
  if (group === OLD_JOBS) {
    // Returns in either case, or else an old job without changes would be marked as "Received".
    return warning ? html`<span class="state syncPending">${icon('problem')}${translate(warning)}</span>` : nothing;
  }
  if (!changeCount) return html`<span class="state">${icon('received')}${translate('Received')}</span>`;
  // Two whole phrases, so that each can be translated: 1 gives "1 change pending" and 3 gives "3
  // changes pending".
  const text = changeCount > 1 ? '%1 changes pending' : '%1 change pending';
  return html`<span class="state syncPending">${icon('time')}${translate(text, changeCount)}</span>`;
}

export const row = (entry: SyncListRow) => html`
  <div>
    <b>${entry.title}</b>
    ${entry.subtitle ? html`<span class="sub">${entry.subtitle}</span>` : nothing}
    ${rowState(entry)}
  </div>`;

export function actions(entry: SyncListRow) {
  const { synctype: group, syncchanges: changeCount, title, tableID: rowId, warning } = entry;
  if (group === OLD_JOBS) {
    return html`
      ${button({ text: 'Remove', danger: true, run: () => removeRemoveFromDeviceItem(entry) })}
      ${button({ text: 'Keep', run: () => keepRemoveFromDeviceItem(entry) })}`;
  }
  // Deleted files ("ZZFile") and other changes ("MMOther") can't be sent alone, but "Send All" sends them.
  const isDeletedFile = group === 'ZZFile' && !rowId;
  const isOther = group === 'MMOther';
  // A file with the id 12 can be sent from its row, but one with the id 0 or without an id can't.
  if (!changeCount || isOther || isDeletedFile) return nothing;
  const text = translate(warning ? 'Send %1, with a warning' : 'Send %1', title);
  // The button shows just an icon, so a warning changes the icon and not only the text.
  return button({ text, icon: warning ? 'problem' : 'sent', iconOnly: true, run: () => sendRow(entry) });
}

/**
 * "Remove from list" discards the pending changes. This button isn't beside "Send", so that nobody taps it by mistake,
 * for example with gloves.
 */
export function expansion(entry: SyncListRow) {
  // A missing id becomes 0 and then fails the test for a stored file, so "View" is offered only
  // for ids above 0.
  const { synctype: group, syncchanges: changeCount, tableID: rowId = 0, fitype: fileType } = entry;
  if (!changeCount) return nothing;
  const isStoredFile = group === 'ZZFile' && rowId > 0;
  // Whatever isn't a "Report" is opened as a photo.
  const openFile = () => (fileType === 'Report' ? media.loadMedia(rowId) : media.loadPhoto(rowId));
  return toolbar([
    { text: 'View', icon: 'imageView', visible: isStoredFile, run: openFile },
    { text: 'Remove from list', icon: 'trash', danger: true, run: () => removeSyncItem(entry) },
  ]);
}
