import { media } from '#core/media/media';
import { fileCountOf, loadFileList } from '#core/media/stored/fileList';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import type { ReferenceData } from '#database/rows';
import { runServerReport } from '#forms/reports/print/serverReport';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { showRequestError } from '../records/objectRequests';
import { readObjects } from '../records/storedObjects';

export const imageCount = (id: number): number => fileCountOf({ table: 'Code', item: id });

async function downloadPhoto({ tableID, ccode, cnumber, chire: fileName }: ReferenceData): Promise<void> {
  const result = await sync.sendRequest({ type: 'GetFile', file: fileName });
  showRequestError(result, 'Error Downloading File. Please Try Again Later.', '');
  if (result.outcome !== 'done') return;
  const [{ fifilename = '', fiencoding = '', fidata: content = '' } = {}] = result.updates.File ?? [];
  if (!content) return void message.alert('No Images Available');
  // The sync may have stored the received file already, but without a link to the object. A file that belongs to
  // another object isn't used, because both objects may have the same photo.
  const storedFile = (await file.readSummaries()).findLast(({ fifilename: name, fitable, rpidnumber, fitype }) => {
    const belongsToRow = fitable || rpidnumber || fitype;
    return name === fifilename && !belongsToRow;
  });
  const photo = storedFile ? { tableID: storedFile.tableID } : { fifilename, fiencoding, fidata: content };
  const owner = { fitable: 'Code', firef: ccode, fiitem: String(tableID), fidesc: cnumber, fitype: 'PhotoDefault' };
  await file.save({ ...photo, ...owner }, { bypass: true }); // not logged, because the server has the photo
  void message.alert('File: %1 downloaded', { params: fileName });
}

export async function showImages(id: number): Promise<void> {
  await loadFileList();
  if (imageCount(id)) return media.imageView(id, 'Code');
  const [row] = await readObjects([id]);
  if (!row?.chire) return void message.alert('No Images Available');
  const question = 'Do you wish to download the item image from Brantlow?';
  if (await message.askYesNo(question, { title: 'Download Image?' })) await downloadPhoto(row);
}

export async function openObjectReports(id: number): Promise<void> {
  const [row] = await readObjects([id]);
  if (!row?.cnumber) return;
  bb.set('cnumber', row.cnumber);
  bb.set('rcbarcode', row.cnumber);
  bb.set('object', row);
  await navigate.toPage('reports.html?isJob=true&isObject=true&caller=Warehouse');
}

export async function openLabelReport(id: number): Promise<void> {
  const [row] = await readObjects([id]);
  // `nfrom` is the report's parameter for the object. The empty text means that the PDF belongs to no job.
  if (row?.cnumber) await runServerReport('LabelsObject', 'Object Label', { nfrom: row.cnumber }, '');
}
