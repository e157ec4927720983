import { html } from 'lit';
import { media } from '#core/media/media';
import { button } from '#core/view/controls/commands';
import type { FileLabel } from '#records/files/file';

export const row = ({ fifilename }: FileLabel) => html`<div><b>${fifilename}</b></div>`;

export const actions = ({ tableID }: FileLabel) =>
  button({ text: 'View', icon: 'imageView', iconOnly: true, run: () => media.loadPhoto(tableID) });
