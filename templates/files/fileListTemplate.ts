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

// `row`, `actions` and `header` are the `RowTemplate` of the list in `views/files`.

/** The box ticks all files of the page, not only those of the group. */
export const header = (group: string, files: readonly FileSummary[]) => html`
  <div class="fileHeading">
    <span>${translate(filesForm.groupHeading(group))} (${files.length})</span>
    ${tickBox(translate('Select All'), filesForm.areAllTicked.value, filesForm.updateAllRadios)}
  </div>`;

export function row(file: FileSummary) {
  const { fidesc: description, firef: reference, fitype: type, fifilename: fileName } = file;
  return html`
    <span class="fileThumb" aria-hidden="true">${isDisplayableImage(file) ? picture(file) : icon('reports')}</span>
    <div>
      <b>${translate(description) || reference || translate(type)}</b>
      <small>${fileName}</small>
    </div>`;
}

export function actions(file: FileSummary) {
  const { tableID: fileId, fitype: type, fiencoding: contentType, fifilename: fileName } = file;
  const isReport = type === 'Report';
  const isJpeg = /^image\/jpe?g$/.test(contentType);
  const canResize = !isReport && isJpeg;
  // The office can turn off the upload of signatures.
  const isLocalFile = isKeptOnDevice(file);
  const canSync = !isLocalFile && !filesForm.queuedForSync.has(fileId);
  const commands: Command[] = [
    { text: 'Resize', icon: 'crop', visible: canResize, run: () => filesForm.resizePhoto(file) },
    { text: 'Edit', icon: 'more', visible: !isReport, run: () => filesForm.editPhoto(file) },
    { text: 'Open', icon: 'imageView', run: () => filesForm.open(file) },
    { text: 'Send', icon: 'wifi', enabled: canSync, run: () => filesForm.syncSingle(file) },
  ];
  const isTicked = filesForm.ticked.has(fileId);
  return html`
    ${commands.map((command) => button({ ...command, iconOnly: true }, 'mediaButton'))}
    ${isLocalFile ? noTickBox : tickBox(fileName, isTicked, (isOn) => filesForm.checkSelect(file, isOn))}`;
}
