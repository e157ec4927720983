import '#styles/shared/media.css';
import { html } from 'lit';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import type { File } from '#database/rows';
import { type FileDetails, file } from '#records/files/file';
import { base64ToBytes } from '#values/text/base64';
import { paint } from '../drawing/paint';
import { files } from '../files';
import { isDisplayableImage, isImage } from '../stored/fileList';
import { picture } from '../stored/picture';
import { showPdf, showUnreadablePdf } from './pdfDialog';

export type ViewableFile = Partial<Pick<File, 'fifilename' | 'fiencoding' | 'fidesc' | 'fidata'>>;

/** A file that is neither picture nor PDF came from the office with the ending that it needs. */
export function exportName(row: ViewableFile): string {
  const name = row.fifilename || 'tempReport';
  const ending = isImage(row) ? '.jpg' : '.pdf';
  const hasEnding = isImage(row) ? /\.[a-z]\w{1,3}$/i.test(name) : name.toLowerCase().endsWith(ending);
  return hasEnding ? name : name + ending;
}

/** Shows the first row as a PDF. */
export async function openMedia([row]: readonly ViewableFile[]): Promise<void> {
  if (!row) return;
  const content = await Promise.resolve(row.fidata ?? '')
    .then(base64ToBytes)
    .catch(showUnreadablePdf);
  const name = exportName({ ...row, fiencoding: 'application/pdf' });
  if (content) await showPdf(name, new Blob([content]), row.fidesc || name);
}

function showPicture(row: FileDetails): Promise<unknown> {
  // What a customer has signed is nobody's to draw on.
  const edit = row.fitype === 'Signature' ? [] : [{ text: 'Edit', run: () => paint(row.tableID) }];
  return modals.show<void>((close) => ({
    id: 'imageModal',
    title: 'Image',
    layout: 'full',
    content: html`<figure class="mediaWindow"><div class="mediaStage">${picture(row)}</div><figcaption>${row.fidesc}</figcaption></figure>`,
    buttons: [...edit, { text: 'Close', run: () => close() }],
  }));
}

async function offerToSave(row: ViewableFile): Promise<void> {
  const name = exportName(row);
  const asked = { title: 'Files', buttons: ['Export', 'Cancel'], params: name };
  if (await message.askYesNo('%1 cannot be shown here. Export it to open it in another app?', asked)) {
    await files.exportFile(name, row.fidata ?? '');
  }
}

/** Some phones and scanners make pictures that not every browser knows. */
const canDraw = (row: ViewableFile): Promise<boolean> =>
  new Promise((resolve) => {
    const [onload, onerror] = [() => resolve(true), () => resolve(false)];
    Object.assign(new Image(), { onload, onerror, src: file.getUrl(row) || '' });
  });

/** Shows a stored file in the way that fits it. Comes back when the user has closed it. */
export async function showFile(tableID: number | string): Promise<void> {
  const { row, isDrawn } = await spinner.showDuring(async () => {
    const [row] = await file.getByTid(tableID);
    return { row, isDrawn: !!row?.fidata && isDisplayableImage(row) && (await canDraw(row)) };
  });
  if (!row?.fidata) await message.alert('This file is not on the device.', { title: 'Files' });
  else if (isDrawn) await showPicture(row);
  else if (isImage(row)) await offerToSave(row);
  else await openMedia([row]);
}
