import '#styles/shared/media.css';
import { html } from 'lit';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { spinner } from '#core/view/dialogs/spinner';
import type { StoredFile } from '#database/rows';
import { type FileDetails, file } from '#records/files/file';
import { base64ToBytes } from '#values/text/base64';
import { paint } from '../drawing/paint';
import { files } from '../files';
import { isDisplayableImage, isImage as isNotPdf } from '../stored/fileList';
import { picture } from '../stored/picture';
import { showPdf, showUnreadablePdf } from './pdfDialog';

export type ViewableFile = Partial<Pick<StoredFile, 'fifilename' | 'fiencoding' | 'fidesc' | 'fidata'>>;

/** A file that is neither a picture nor a PDF keeps the ending that the office has given it, such as ".docx". */
export function exportName(row: ViewableFile): string {
  const name = row.fifilename || 'tempReport';
  const ending = isNotPdf(row) ? '.jpg' : '.pdf';
  const hasEnding = isNotPdf(row) ? /\.[a-z]\w{1,3}$/i.test(name) : name.toLowerCase().endsWith(ending);
  return hasEnding ? name : name + ending;
}

/** Shows the first of the files as a PDF. */
export async function openMedia([row]: readonly ViewableFile[]): Promise<void> {
  if (!row) return;
  const content = await Promise.resolve(row.fidata ?? '')
    .then(base64ToBytes)
    .catch(showUnreadablePdf);
  const name = exportName({ ...row, fiencoding: 'application/pdf' });
  if (content) await showPdf(name, new Blob([content]), row.fidesc || name);
}

function showPicture(row: FileDetails): Promise<unknown> {
  const editButtons = row.fitype === 'Signature' ? [] : [{ text: 'Edit', run: () => paint(row.tableID) }];
  return modals.show<void>((close) => ({
    id: 'imageModal',
    title: 'Image',
    layout: 'full',
    content: html`<figure class="mediaWindow"><div class="mediaStage">${picture(row)}</div><figcaption>${row.fidesc}</figcaption></figure>`,
    buttons: [...editButtons, { text: 'Close', run: () => close() }],
  }));
}

async function offerExport(row: ViewableFile): Promise<void> {
  const name = exportName(row);
  const options = { title: 'Files', buttons: ['Export', 'Cancel'], params: name };
  if (await message.askYesNo('%1 cannot be shown here. Export it to open it in another app?', options)) {
    await files.exportFile(name, row.fidata ?? '');
  }
}

/** Some phones and scanners create unusual formats, which the browser can't show. */
const canShowPicture = (row: ViewableFile): Promise<boolean> =>
  new Promise((resolve) => {
    const onload = () => resolve(true);
    const onerror = () => resolve(false);
    Object.assign(new Image(), { onload, onerror, src: file.getUrl(row) || '' });
  });

/** Resolves when the dialog is closed. */
export async function showFile(tableID: number | string): Promise<void> {
  const { row, isShowablePicture } = await spinner.showDuring(async () => {
    const [row] = await file.getByTid(tableID);
    const isShowablePicture = !!row?.fidata && isDisplayableImage(row) && (await canShowPicture(row));
    return { row, isShowablePicture };
  });
  if (!row?.fidata) await message.alert('This file is not on the device.', { title: 'Files' });
  else if (isShowablePicture) await showPicture(row);
  else if (isNotPdf(row)) await offerExport(row);
  else await openMedia([row]);
}
