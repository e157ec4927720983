import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { cameraForm } from '#forms/tools/small/cameraForm';
import type { FileLabel } from '#records/files/file';

export const row = ({ fifilename }: FileLabel) => html`<div><b>${fifilename}</b></div>`;

export const actions = (photo: FileLabel) =>
  button({ text: 'View', icon: 'imageView', iconOnly: true, run: () => cameraForm.loadPic(photo) });
