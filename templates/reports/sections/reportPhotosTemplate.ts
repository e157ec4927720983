/*
 * Draws a grid of stored photos for a report, or a translated note if there are none. Each photo
 * is drawn with the list at hand, because its description is compared with that of its
 * predecessor.
 */
import '#styles/work/reportSections.css';
import { html, nothing } from 'lit';
import type { StoredFile } from '#database/rows';
import { file } from '#records/files/file';
import { translate } from '#session/language/translation';

function drawPhoto(photo: StoredFile, index: number, photos: readonly StoredFile[]) {
  const { tableID: fileId, fidesc: description, fifilename: fileName } = photo;
  // The first photo has no predecessor, so `?.` gives undefined. Of "Hall", "Hall", "Attic",
  // "Hall" only the second goes without its bold line, because just neighbours are compared.
  const hasSameDescription = description === photos[index - 1]?.fidesc;
  return html`
  <div class="reportPhoto prevent-split">
    ${hasSameDescription ? nothing : html`<b>${description}</b>`}
    <small class="reportNote">${fileName}</small>
    <img data-file=${fileId} alt=${description} src=${file.getUrl(photo) || nothing}>
  </div>`;
}

export const reportPhotosTemplate = (photos: readonly StoredFile[]) =>
  photos.length
    ? html`<div class="reportPhotoGrid">${photos.map(drawPhoto)}</div>`
    : html`<p class="reportNote">${translate('No Images')}</p>`;
