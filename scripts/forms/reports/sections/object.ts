import { shrinkForPdf } from '#core/media/photos/pictures';
import { filesOf, loadFileList, readFilesWithContent } from '#core/media/stored/fileList';
import type { StoredFile } from '#database/rows';
import { joinContainers, joinWarehouseObjects } from '#forms/warehouse/records/objectRecords';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import type { FileSummary } from '#records/files/file';
import { remcost } from '#records/items/remcost';
import * as objectTemplate from '#templates/warehouse/objectTemplate';
import { isValidKey, varcheck } from '#values/varcheck';
import type { Report, ReportSection } from '../build/section';
import { reportDiaryEntryId, sortAndGroupRows } from './common';

/** Whether a photo shows the object with this code. The photo may belong to the warehouse or to an item of any job. */
const isPhotoOfObject = ({ inid, fitable, firef }: FileSummary, objectCode: string): boolean =>
  inid === objectCode || (fitable === 'Code' && firef === objectCode);

/**
 * Returns the photos of a work of art, small enough for a PDF: the photos of its row in this table (`Code` for the
 * warehouse, `Remcost` for a job), and all photos that were ever taken of it, in the warehouse or for other jobs.
 */
async function readPhotos(table: 'Code' | 'Remcost', rowId: number, objectCode: string): Promise<StoredFile[]> {
  await loadFileList();
  const photoFiles = filesOf({}).filter((photo) => {
    const { fitable, fiitem, fiencoding: contentType } = photo;
    const belongsToRow = fitable === table && fiitem === String(rowId);
    const showsObject = isValidKey(objectCode) && isPhotoOfObject(photo, objectCode);
    return contentType === 'image/jpeg' && (belongsToRow || showsObject);
  });
  const photos = await readFilesWithContent(photoFiles);
  return Promise.all(
    photos
      .filter(({ fidata: content }) => content)
      .map(async (photo) => ({ ...photo, fidata: await shrinkForPdf(photo.fidata) })),
  );
}

/**
 * Reads the object of the warehouse that the report is about, together with its container. The report's parameter
 * "object" is the number of the object. Warehouse objects are stored with the reference data, which `code` reads.
 */
const readWarehouseObjects = async ({ settings: { object: number } }: Report) =>
  joinContainers(number ? await code.get({ number }) : []);

/**
 * Reads the works of art of the report's job, in the order that the report has set. A report about a single object has
 * the barcode of this object in its parameter "object". Then only this object is returned. For a report about a diary
 * entry, only the objects of this entry are returned.
 */
async function readJobObjects(report: Report) {
  const { rp: jobNumber, settings, listArrangements } = report;
  const filter = {
    type: 'Object',
    reminvent: 'Y',
    ...omitBlank({ barcode: settings.object, diary: reportDiaryEntryId(report) }),
  };
  const items = jobNumber ? await remcost.get({ rp: jobNumber, ...filter }) : [];
  const sortedItems = sortAndGroupRows(items, listArrangements.object).flatMap(([, group]) => group);
  return joinWarehouseObjects(sortedItems);
}

/**
 * Reads the works of art that a report lists: from the warehouse (table `Code`), or from the items of the job (table
 * `Remcost`). A parameter of the report decides whether their photos are included.
 */
async function readReportedObjects(report: Report): Promise<objectTemplate.ShownObject[]> {
  // The office can write the name of this parameter in either way.
  const { photo, photos } = report.settings;
  const hasPhotos = [photo, photos].some((setting) => varcheck.match(setting, 'yes'));
  const readPhotosIfWanted = (table: 'Code' | 'Remcost', rowId: number, objectCode: string) =>
    hasPhotos ? readPhotos(table, rowId, objectCode) : [];
  if (report.isWarehouseCall) {
    const objects = await readWarehouseObjects(report);
    return Promise.all(
      objects.map(async (object) => {
        const { tableID: rowId, ccode: objectCode } = object;
        return { ...object, image: await readPhotosIfWanted('Code', rowId, objectCode) };
      }),
    );
  }
  const items = await readJobObjects(report);
  return Promise.all(
    items.map(async (item) => {
      const { tableID: rowId, inid: objectCode } = item;
      return { ...item, image: await readPhotosIfWanted('Remcost', rowId, objectCode) };
    }),
  );
}

/** The section of a report with works of art and other objects, each with its own heading. */
export const object: ReportSection<objectTemplate.ShownObject[]> = {
  load: readReportedObjects,
  draw: (objects) => ({ reportObjectDiv: objects.map(objectTemplate.rowForReport) }),
};
