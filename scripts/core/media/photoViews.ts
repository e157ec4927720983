import '#styles/shared/media.css';
import { html } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { translate } from '#session/language/translation';
import { media, type PhotoRecord } from './media';
import { type FileOwner, filesOf, isDisplayableImage, photoCount } from './stored/fileList';
import { picture } from './stored/picture';

export const photoCommand = (record: () => PhotoRecord): Command => ({
  text: 'Photo',
  icon: 'camera',
  run: () => media.takePhoto(record()),
});

/** Wears the number of the owner's files, and opens them. */
export const imagesCommand = (owner: () => FileOwner): Command => ({
  text: 'Images',
  icon: 'imageView',
  badge: () => photoCount(owner()),
  enabled: () => photoCount(owner()) > 0,
  run: () => media.openImages(owner()),
});

/** The camera, and beside it the photos that the job has under the record's reference. */
export const photoButtons = (record: PhotoRecord) =>
  [photoCommand(() => record), imagesCommand(() => ({ rp: String(record.rp ?? ''), ref: record.ref }))].map((command) =>
    button({ ...command, iconOnly: true }, 'mediaButton'),
  );

interface StripOptions {
  /** The photos can't be opened, and so not drawn on. */
  readOnly?: boolean;
  /** A photo was closed again, and may have been drawn on. */
  onClose?(): unknown;
}

/** An owner's photos side by side, for a form or a question; a tap opens one over it. */
export function photoStrip(owner: FileOwner, { readOnly, onClose }: StripOptions = {}) {
  const photos = filesOf(owner).filter((row) => isDisplayableImage(row) && row.fitype !== 'Signature');
  if (!photos.length) return '';
  const tile = (row: (typeof photos)[number]) =>
    html`<button type="button" aria-label=${row.fidesc || translate('Photo')} ?disabled=${readOnly}
      @click=${() => attempt('Photo', () => media.loadPhoto(row.tableID).then(onClose))}>${picture(row)}</button>`;
  return html`<div class="photoStrip" @click=${(event: Event) => event.stopPropagation()}>
    ${photos.map(tile)}
  </div>`;
}
