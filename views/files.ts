/*
 * Shows files either as a searchable list or as a carousel of pictures, depending on
 * filesForm.isCarousel. The command buttons stay above both views, and the form supplies both the
 * files and the pictures.
 */
import '#styles/shared/files.css';
import { html, nothing } from 'lit';
import { repeat } from 'lit/directives/repeat.js';
import { buttonGroup } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { filesForm } from '#forms/files/filesForm';
import { translate } from '#session/language/translation';
import * as fileListTemplate from '#templates/files/fileListTemplate';
import { slide } from '#templates/files/fileListViewTemplate';

function carousel() {
  const pictures = filesForm.pictures.value;
  if (!pictures.length) {
    return filesForm.files.isLoaded
      ? html`<p class="empty">${translate('There are no pictures here yet.')}</p>`
      : nothing;
  }
  // Keyed by tableID, so a picture keeps its own element when others are added, removed or
  // reordered. The slide also gets its index and the total.
  return html`<div id="scrollImages">${repeat(
    pictures,
    ({ tableID }) => tableID,
    (file, index) => slide(file, index, pictures.length),
  )}</div>`;
}

const fileList = () =>
  html`<div id="displayList" class="pane">${list('fileList', {
    rows: filesForm.files,
    template: fileListTemplate,
    onTap: filesForm.open,
    searchable: true,
    blockSize: 8,
    emptyText: 'No photos, signatures or reports yet.',
  })}</div>`;

/**
 * Parameters are compared as text: a job is required for isJob "true" and for no other value, nor
 * when it is absent.
 */
export default page(
  filesForm,
  { title: 'Files', forceTitle: true, fillsScreen: true, needsJob: ({ isJob }) => isJob === 'true' },
  () => html`
    <div id="filesSearchGroup">${buttonGroup(filesForm.commands)}</div>
    ${filesForm.isCarousel.value ? carousel() : fileList()}`,
);
