import { shrinkForPdf } from '#core/media/photos/pictures';
import { filesOf, loadFileList, readFilesWithContent } from '#core/media/stored/fileList';
import type { File } from '#database/rows';
import { joinContainers, joinWarehouseObjects } from '#forms/warehouse/records/objectRecords';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import type { FileSummary } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { isValidKey, varcheck } from '#values/varcheck';
import type { Report, ReportSection } from '../build/section';
import { reportDiaryEntryId, sortAndGroupRows } from './common';

/**
 * Returns the photos of an object, small enough for a PDF. `table` and `rowId` name its row: a code of the warehouse,
 * or a line of a job. With the object's code, all photos that were ever taken of it are found, in the warehouse and on
 * other jobs.
 */
async function readPhotos(table: 'Code' | 'Remcost', rowId: number, objectCode: string): Promise<File[]> {
  await loadFileList();
  const isOfObject = ({ inid, fitable, firef }: FileSummary) =>
    inid === objectCode || (fitable === 'Code' && firef === objectCode);
  const isWanted = (row: FileSummary) =>
    (row.fitable === table && row.fiitem === String(rowId)) || (isValidKey(objectCode) && isOfObject(row));
  const photos = await readFilesWithContent(
    filesOf({}).filter((row) => row.fiencoding === 'image/jpeg' && isWanted(row)),
  );
  return Promise.all(
    photos.filter(({ fidata }) => fidata).map(async (row) => ({ ...row, fidata: await shrinkForPdf(row.fidata) })),
  );
}

const readWarehouseObjects = async ({ settings: { object: number } }: Report) =>
  joinContainers(number ? await code.get({ number }) : []);

/**
 * Reads the objects of the report's job. Parameters and diary entry can limit them to one object or one appointment.
 */
async function readJobObjects(report: Report) {
  const { rp, settings, listOrders } = report;
  const filter = {
    type: 'Object',
    reminvent: 'Y',
    ...omitBlank({ barcode: settings.object, diary: reportDiaryEntryId(report) }),
  };
  const lines = rp ? await remcost.get({ rp, ...filter }) : [];
  return joinWarehouseObjects(sortAndGroupRows(lines, listOrders.object).flatMap(([, group]) => group));
}

/** Reads the objects of the warehouse or of the job, with their photos if the parameters of the report ask for them. */
async function load(report: Report): Promise<objectTemplate.ShownObject[]> {
  const { photo, photos } = report.settings;
  const hasPhotos = [photo, photos].some((setting) => varcheck.match(setting, 'yes'));
  const readPhotosIfWanted = (table: 'Code' | 'Remcost', rowId: number, objectCode: string) =>
    hasPhotos ? readPhotos(table, rowId, objectCode) : [];
  if (report.isWarehouseCall) {
    const objects = await readWarehouseObjects(report);
    return Promise.all(
      objects.map(async (row) => ({ ...row, image: await readPhotosIfWanted('Code', row.tableID, row.ccode) })),
    );
  }
  const objects = await readJobObjects(report);
  return Promise.all(
    objects.map(async (row) => ({ ...row, image: await readPhotosIfWanted('Remcost', row.tableID, row.inid) })),
  );
}

/** The section with works of art and other objects of the warehouse or a job. Each object has a heading of its own. */
export const object: ReportSection<objectTemplate.ShownObject[]> = {
  load,
  draw: (objects) => ({ reportObjectDiv: objects.map(objectTemplate.rowForReport) }),
};
