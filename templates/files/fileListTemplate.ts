import { html } from 'lit';
import { isDisplayableImage } from '#core/media/stored/fileList';
import { picture } from '#core/media/stored/picture';
import { button, type Command } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { noTickBox, tickBox } from '#core/view/lists/tickBox';
import { filesForm } from '#forms/files/filesForm';
import { isKeptOnDevice } from '#records/files/changeFile';
import type { FileSummary } from '#records/files/file';
import { translate } from '#session/language/translation';

export const header = (value: string, rows: readonly FileSummary[]) => html`
  <div class="fileHeading">
    <span>${translate(filesForm.groupHeading(value))} (${rows.length})</span>
    ${tickBox(translate('Select All'), filesForm.areAllTicked.value, filesForm.updateAllRadios)}
  </div>`;

export const row = (file: FileSummary) => html`
  <span class="fileThumb" aria-hidden="true">${isDisplayableImage(file) ? picture(file) : icon('reports')}</span>
  <div>
    <b>${translate(file.fidesc) || file.firef || translate(file.fitype)}</b>
    <small>${file.fifilename}</small>
  </div>`;

/** The buttons of a file, and the box with which it is ticked. */
export function actions(file: FileSummary) {
  const isReport = file.fitype === 'Report';
  const canResize = !isReport && /^image\/jpe?g$/.test(file.fiencoding);
  const canSync = !isKeptOnDevice(file) && !filesForm.queuedForSync.has(file.tableID);
  const commands: Command[] = [
    { text: 'Resize', icon: 'crop', visible: canResize, run: () => filesForm.resizePhoto(file) },
    { text: 'Edit', icon: 'more', visible: !isReport, run: () => filesForm.editPhoto(file) },
    { text: 'Open', icon: 'imageView', run: () => filesForm.open(file) },
    { text: 'Send', icon: 'wifi', enabled: canSync, run: () => filesForm.syncSingle(file) },
  ];
  const isTicked = filesForm.ticked.has(file.tableID);
  return html`
    ${commands.map((command) => button({ ...command, iconOnly: true }, 'mediaButton'))}
    ${isKeptOnDevice(file) ? noTickBox : tickBox(file.fifilename, isTicked, (on) => filesForm.checkSelect(file, on))}`;
}
