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

export const imagesCommand = (owner: () => FileOwner): Command => ({
  text: 'Images',
  icon: 'imageView',
  badge: () => fileCountOf(owner()),
  enabled: () => fileCountOf(owner()) > 0,
  run: () => media.openImages(owner()),
});

export const photoButtons = (record: PhotoRecord) =>
  [photoCommand(() => record), imagesCommand(() => ({ rp: String(record.rp ?? ''), ref: record.ref }))].map((command) =>
    button({ ...command, iconOnly: true }, 'mediaButton'),
  );

interface PhotoStripOptions {
  /** Prevents the user from opening a photo, and so from drawing on it. */
  readOnly?: boolean;
  /** Called when the user closes a photo, on which they may have drawn. */
  onClose?(): unknown;
}

export function photoStrip(owner: FileOwner, { readOnly, onClose }: PhotoStripOptions = {}) {
  const isSignature = ({ fitype: type }: { fitype: string }) => type === 'Signature';
  const photos = filesOf(owner).filter((file) => isDisplayableImage(file) && !isSignature(file));
  if (!photos.length) return '';
  const thumbnail = (photo: (typeof photos)[number]) =>
    html`<button type="button" aria-label=${photo.fidesc || translate('Photo')} ?disabled=${readOnly}
      @click=${() => attempt('Photo', () => media.loadPhoto(photo.tableID).then(onClose))}>${picture(photo)}</button>`;
  return html`<div class="photoStrip" @click=${(event: Event) => event.stopPropagation()}>
    ${photos.map(thumbnail)}
  </div>`;
}
