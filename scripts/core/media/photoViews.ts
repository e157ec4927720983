import '#styles/shared/media.css';
import { html } from 'lit';
import { button, type Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { translate } from '#session/language/translation';
import { media, type PhotoRecord } from './media';
import { type FileOwner, fileCountOf, filesOf, isDisplayableImage } from './stored/fileList';
import { picture } from './stored/picture';

export const photoCommand = (record: () => PhotoRecord): Command => ({
  text: 'Photo',
  icon: 'camera',
  run: () => media.takePhoto(record()),
});

/** Returns the command that opens an owner's pictures. Its badge is their number. */
export const imagesCommand = (owner: () => FileOwner): Command => ({
  text: 'Images',
  icon: 'imageView',
  badge: () => fileCountOf(owner()),
  enabled: () => fileCountOf(owner()) > 0,
  run: () => media.openImages(owner()),
});

/**
 * Shows a button that takes a photo for a record, and one that opens the photos of the same job (`rp`) and reference.
 */
export const photoButtons = (record: PhotoRecord) =>
  [photoCommand(() => record), imagesCommand(() => ({ rp: String(record.rp ?? ''), ref: record.ref }))].map((command) =>
    button({ ...command, iconOnly: true }, 'mediaButton'),
  );

interface PhotoStripOptions {
  /** Prevents the user from opening a photo, and so from drawing on it. */
  readOnly?: boolean;
  /** Is called when the user closes a photo. They may have drawn on it. */
  onClose?(): unknown;
}

/**
 * Returns a row of thumbnails for a form or a question: the photos of `owner`, such as an item or an answer, without
 * signatures. A tap on a photo opens it. If this fails, `attempt` shows the error to the user.
 */
export function photoStrip(owner: FileOwner, { readOnly, onClose }: PhotoStripOptions = {}) {
  const isSignature = ({ fitype: type }: { fitype: string }) => type === 'Signature';
  const photos = filesOf(owner).filter((file) => isDisplayableImage(file) && !isSignature(file));
  if (!photos.length) return '';
  // A screen reader reads the description of the photo (`fidesc`).
  const thumbnail = (photo: (typeof photos)[number]) =>
    html`<button type="button" aria-label=${photo.fidesc || translate('Photo')} ?disabled=${readOnly}
      @click=${() => attempt('Photo', () => media.loadPhoto(photo.tableID).then(onClose))}>${picture(photo)}</button>`;
  return html`<div class="photoStrip" @click=${(event: Event) => event.stopPropagation()}>
    ${photos.map(thumbnail)}
  </div>`;
}
