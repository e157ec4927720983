import { shrinkForPdf } from '#core/media/photos/pictures';
import { filesOf, loadFileList, readWithContent } from '#core/media/stored/fileList';
import type { File } from '#database/rows';
import { joinContainers, joinObjectCodes } from '#forms/warehouse/records/objectRecords';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import type { FileSummary } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { isValidKey, varcheck } from '#values/varcheck';
import type { Report, Section } from '../build/section';
import { reportEntryId, sortAndGroupRows } from './common';

/** Its photos, and with the key of a work of art all that were ever taken of that one, in the warehouse or at a visit. */
async function imagesOf(table: 'Code' | 'Remcost', id: number, key: string): Promise<File[]> {
  await loadFileList();
  const isOfWork = ({ inid, fitable, firef }: FileSummary) => inid === key || (fitable === 'Code' && firef === key);
  const isOwn = (row: FileSummary) =>
    (row.fitable === table && row.fiitem === String(id)) || (isValidKey(key) && isOfWork(row));
  const rows = await readWithContent(filesOf({}).filter((row) => row.fiencoding === 'image/jpeg' && isOwn(row)));
  return Promise.all(
    rows.filter(({ fidata }) => fidata).map(async (row) => ({ ...row, fidata: await shrinkForPdf(row.fidata) })),
  );
}

const ofWarehouse = async ({ settings: { object: number } }: Report) =>
  joinContainers(number ? await code.get({ number }) : []);

async function ofJob(report: Report) {
  const { rp, settings, arrangement } = report;
  const wanted = {
    type: 'Object',
    reminvent: 'Y',
    ...omitBlank({ barcode: settings.object, diary: reportEntryId(report) }),
  };
  const lines = rp ? await remcost.get({ rp, ...wanted }) : [];
  return joinObjectCodes(sortAndGroupRows(lines, arrangement.object).flatMap(([, own]) => own));
}

async function load(report: Report): Promise<objectTemplate.ShownObject[]> {
  const { photo, photos } = report.settings;
  const hasPhotos = [photo, photos].some((setting) => varcheck.match(setting, 'yes'));
  const images = (table: 'Code' | 'Remcost', id: number, key: string) => (hasPhotos ? imagesOf(table, id, key) : []);
  if (report.isWarehouseCall) {
    const rows = await ofWarehouse(report);
    return Promise.all(rows.map(async (row) => ({ ...row, image: await images('Code', row.tableID, row.ccode) })));
  }
  const rows = await ofJob(report);
  return Promise.all(rows.map(async (row) => ({ ...row, image: await images('Remcost', row.tableID, row.inid) })));
}

/** Works of art and other objects, each under its own heading. */
export const object: Section<objectTemplate.ShownObject[]> = {
  load,
  draw: (objects) => ({ reportObjectDiv: objects.map(objectTemplate.rowForReport) }),
};
