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

const isPhotoOfObject = ({ inid, fitable, firef }: FileSummary, objectCode: string): boolean =>
  inid === objectCode || (fitable === 'Code' && firef === objectCode);

/** Also returns the photos that were taken of the work of art at other times, in the warehouse or for other jobs. */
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

/** Warehouse objects are stored with the reference data. */
const readWarehouseObjects = async ({ settings: { object: number } }: Report) =>
  joinContainers(number ? await code.get({ number }) : []);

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

export const object: ReportSection<objectTemplate.ShownObject[]> = {
  load: readReportedObjects,
  draw: (objects) => ({ reportObjectDiv: objects.map(objectTemplate.rowForReport) }),
};
