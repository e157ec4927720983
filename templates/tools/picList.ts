import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { cameraForm } from '#forms/tools/small/cameraForm';
import type { FileDetails } from '#records/files/fileTable';

export const row = ({ fifilename }: FileDetails) => html`<div><b>${fifilename}</b></div>`;

export const actions = (photo: FileDetails) =>
  button({ text: 'View', icon: 'imageView', iconOnly: true, run: () => cameraForm.loadPic(photo) });
