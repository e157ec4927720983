/*
 * Takes photos through the form, shows the current picture if there is one, and lists the photos
 * in form.picList below it. The View button of a row passes its photo to form.loadPic.
 */
import '#styles/core/tools.css';
import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { cameraState, cameraForm as form } from '#forms/tools/small/cameraForm';
import type { FileSummary } from '#records/files/file';
import { translate } from '#session/language/translation';

const row = ({ fifilename: fileName }: FileSummary) => html`<div><b>${fileName}</b></div>`;

const actions = (photo: FileSummary) =>
  button({ text: 'View', icon: 'imageView', iconOnly: true, run: () => form.loadPic(photo) });

const photoTemplate = { row, actions };

/**
 * takePhoto is handed over detached from the form, so it must not rely on "this"; loadPic is
 * called on the form itself.
 */
export default page(
  form,
  { title: 'Camera', forceTitle: true },
  () => html`
    ${toolbar([{ text: 'Take Photo', icon: 'camera', primary: true, run: form.takePhoto }])}
    ${cameraState.picture ? html`<img id="picCanvas" src=${cameraState.picture} alt=${translate('Photo')}>` : nothing}
    ${list('picList', { rows: form.picList, template: photoTemplate, emptyText: 'There are no photos on this device.' })}`,
);
