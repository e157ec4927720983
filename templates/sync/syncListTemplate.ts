import { html, nothing } from 'lit';
import { media } from '#core/media/media';
import { button, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { type SyncListGroup, type SyncListRow, syncGroupLabels } from '#forms/sync/pending';
import { keepRemoveFromDeviceItem, removeRemoveFromDeviceItem, removeSyncItem } from '#forms/sync/removeItems';
import { sendRow } from '#forms/sync/sending';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

const REMOVAL_NOTE =
  'Jobs with no outstanding syncs that are older than %1 days will be automatically removed from device. Jobs are still available in Brantlow. Select "Keep" if you wish to keep jobs on device.';

export const header = (type: string) => html`
  ${translate(syncGroupLabels[type as SyncListGroup])}
  ${type === 'ZZRemoveFromDevice' ? html`<p class="syncNote">${translate(REMOVAL_NOTE, getSetting('RemoveJobsFromDeviceAfterXDays').value)}</p>` : nothing}`;

/** Shows how many changes of a row are pending, or that a job was received. For an old job, shows its warning. */
function rowState({ synctype, syncchanges, warning }: SyncListRow) {
  if (synctype === 'ZZRemoveFromDevice') {
    return warning ? html`<span class="state syncPending">${icon('problem')}${translate(warning)}</span>` : nothing;
  }
  if (!syncchanges) return html`<span class="state">${icon('received')}${translate('Received')}</span>`;
  const text = syncchanges > 1 ? '%1 changes pending' : '%1 change pending';
  return html`<span class="state syncPending">${icon('time')}${translate(text, syncchanges)}</span>`;
}

export const row = (entry: SyncListRow) => html`
  <div>
    <b>${entry.title}</b>
    ${entry.subtitle ? html`<span class="sub">${entry.subtitle}</span>` : nothing}
    ${rowState(entry)}
  </div>`;

/** The buttons of a row. They send its changes, or remove an old job from the device. */
export function actions(entry: SyncListRow) {
  const { synctype, syncchanges, title, tableID, warning } = entry;
  if (synctype === 'ZZRemoveFromDevice') {
    return html`
      ${button({ text: 'Remove', danger: true, run: () => removeRemoveFromDeviceItem(entry) })}
      ${button({ text: 'Keep', run: () => keepRemoveFromDeviceItem(entry) })}`;
  }
  // These rows can't be sent alone. "Send All" sends them.
  if (!syncchanges || synctype === 'MMOther' || (synctype === 'ZZFile' && !tableID)) return nothing;
  const text = translate(warning ? 'Send %1, with a warning' : 'Send %1', title);
  return button({ text, icon: warning ? 'problem' : 'sent', iconOnly: true, run: () => sendRow(entry) });
}

/**
 * The buttons below a row, after a tap on it. "Remove from list" is here and not beside "Send", so that nobody taps it
 * by mistake, for example with gloves.
 */
export function expansion(entry: SyncListRow) {
  const { synctype, syncchanges, tableID = 0, fitype } = entry;
  const openFile = () => (fitype === 'Report' ? media.loadMedia(tableID) : media.loadPhoto(tableID));
  if (!syncchanges) return nothing;
  return toolbar([
    { text: 'View', icon: 'imageView', visible: synctype === 'ZZFile' && tableID > 0, run: openFile },
    { text: 'Remove from list', icon: 'trash', danger: true, run: () => removeSyncItem(entry) },
  ]);
}
