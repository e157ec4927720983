import { media } from '#core/media/media';
import { loadFileList, photoCount } from '#core/media/stored/fileList';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import type { Code } from '#database/rows';
import { runServerReport } from '#forms/reports/print/serverReport';
import { file } from '#records/files/file';
import { bb } from '#session/bb';
import { showRequestError } from '../records/objectRequests';
import { readObjects } from '../records/storedObjects';

export const imageCount = (id: number): number => photoCount({ table: 'Code', item: id });

async function download({ tableID, ccode, cnumber, chire }: Code): Promise<void> {
  const reply = await sync.sendRequest({ type: 'GetFile', file: chire });
  showRequestError(reply, 'Error Downloading File. Please Try Again Later.', '');
  if (reply.outcome !== 'done') return;
  const [{ fifilename = '', fiencoding = '', fidata = '' } = {}] = reply.updates.File ?? [];
  if (!fidata) return void message.alert('No Images Available');
  // Two objects may have the same picture: the other one keeps its own.
  const free = (await file.readSummaries()).findLast(
    (one) => one.fifilename === fifilename && !one.fitable && !one.rpidnumber && !one.fitype,
  );
  const link = { fitable: 'Code', firef: ccode, fiitem: String(tableID), fidesc: cnumber, fitype: 'PhotoDefault' };
  await file.save(
    { ...(free ? { tableID: free.tableID } : { fifilename, fiencoding, fidata }), ...link },
    { bypass: true },
  );
  void message.alert('File: %1 downloaded', { params: chire });
}

export async function showImages(id: number): Promise<void> {
  await loadFileList();
  if (imageCount(id)) return media.imageView(id, 'Code');
  const [row] = await readObjects([id]);
  if (!row?.chire) return void message.alert('No Images Available');
  const question = 'Do you wish to download the item image from Brantlow?';
  if (await message.askYesNo(question, { title: 'Download Image?' })) await download(row);
}

/** Tells the reports which object is meant, and opens their page. */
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
  if (row?.cnumber) await runServerReport('LabelsObject', 'Object Label', { nfrom: row.cnumber }, '');
}
