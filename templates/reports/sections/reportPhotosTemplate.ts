import '#styles/work/reportSections.css';
import { html, nothing } from 'lit';
import type { File } from '#database/rows';
import { file } from '#records/files/file';
import { translate } from '#session/language/translation';

/** A photo with its file name. The description is only printed if the photo before has another one. */
const photo = (row: File, index: number, rows: readonly File[]) => html`
  <div class="reportPhoto prevent-split">
    ${row.fidesc === rows[index - 1]?.fidesc ? nothing : html`<b>${row.fidesc}</b>`}
    <small class="reportNote">${row.fifilename}</small>
    <img data-file=${row.tableID} alt=${row.fidesc} src=${file.getUrl(row) || nothing}>
  </div>`;

export const reportPhotosTemplate = (rows: readonly File[]) =>
  rows.length
    ? html`<div class="reportPhotoGrid">${rows.map(photo)}</div>`
    : html`<p class="reportNote">${translate('No Images')}</p>`;
