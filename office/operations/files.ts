/*
 * Delivers stored files and photos to the device, and creates PDF reports for it. A report takes
 * two requests: the first creates it and puts it into `generatedReports`, the second fetches it by
 * its ID like any other file. That map is shared through the office's state and is emptied when
 * the office is reset.
 */
import type { OfficeRow } from '../company/createRows';
import { createPdf } from '../company/work/pdf';
import type { OfficeDatabase } from '../officeDatabase';
import type { OfficeFile, OperationHandler } from './operationHandler';

/**
 * Counted in characters of the encoded text: 900,000 give parts of 400,000, 400,000 and 100,000.
 * Empty data still gives one row, so the file's name arrives. A multiple of 4 keeps the groups of
 * base64 whole.
 */
const MAX_PART_LENGTH = 400_000;

/** The device joins the `Data` of all rows again. */
const splitFile = ({ name, data, encoding }: OfficeFile): OfficeRow[] =>
  Array.from({ length: Math.max(1, Math.ceil(data.length / MAX_PART_LENGTH)) }, (_, index) => ({
    FileName: name,
    Encoding: encoding,
    Data: data.slice(index * MAX_PART_LENGTH, (index + 1) * MAX_PART_LENGTH),
  }));

/**
 * Deleted files aren't found. If several have the same name, the first one is returned.
 */
const findStoredFile = (database: OfficeDatabase, idOrName: string): OfficeFile | undefined => {
  const row = database.rows('File').find(({ fiid, fifilename }) => fiid === idOrName || fifilename === idOrName);
  return row && { name: row.fifilename ?? 'file', data: row.fidata ?? '', encoding: row.fiencoding ?? '' };
};

export const getFile: OperationHandler = ({ database, generatedReports }, { fields: { Params: idOrName = '' } }) => {
  const file = generatedReports.get(idOrName) ?? findStoredFile(database, idOrName);
  return file ? { GetFile: splitFile(file) } : `FALSE The file ${idOrName} was not found.`;
};

export const getImages: OperationHandler = ({ database }, { lists }) => {
  const itemIds = new Set((lists.Objects ?? []).map(({ imageid }) => imageid));
  // A photo may refer to its item in either column. Without a list of objects, no files are
  // returned.
  return { File: database.rows('File').filter(({ riid, fimref }) => itemIds.has(riid) || itemIds.has(fimref)) };
};

/** "rp,R10234;nfrom,20001A" becomes `{ rp: 'R10234', nfrom: '20001A' }`. */
const parseParameters = (text: string): Record<string, string> =>
  Object.fromEntries(
    text
      .split(';')
      .filter(Boolean)
      .map((parameter) => [parameter.split(',')[0]!, parameter.slice(parameter.indexOf(',') + 1)]),
  );

/**
 * An object's number takes precedence: if `nfrom` matches one, the report describes that object,
 * and `rp` is ignored. Otherwise it lists the inventory of the job.
 */
function createReportLines(
  database: OfficeDatabase,
  { rp: jobNumber, nfrom: objectNumber }: Record<string, string>,
): string[] {
  const object = database.rows('Code').find((row) => row.ctype === 'Object' && row.cnumber === objectNumber);
  if (object) return [object.cnumber!, object.cdesc ?? '', object.cpacktypelist ?? '', object.clocation ?? ''];
  const items = database.rows('Reminvent').filter((row) => row.rpidnumber === jobNumber);
  // Unlike the items, the job is found even if it is deleted. For an unknown job, the heading has
  // only its number.
  const job = database.find('Removal', jobNumber)?.row;
  return [
    `${jobNumber ?? ''} ${job?.rname ?? ''}`,
    `${job?.rfadd1 ?? ''}, ${job?.rfsub ?? ''}`,
    '',
    ...items.map(
      ({ rcroom: room = '', rcdesc: name = '', rcest: quantity = '', rccubetot: volume = '' }) =>
        `${room}: ${quantity} x ${name}, ${volume} m³`,
    ),
  ];
}

/** The device downloads the report with the ID in the reply, such as "TRUE700001". */
export const generateReport: OperationHandler = (
  { database, generatedReports },
  { fields: { Name: name = '', Params: parameters = '' } },
) => {
  const title = database.rows('Code').find(({ ctype, ccode }) => ctype === 'Report' && ccode === name)?.cdesc ?? name;
  // The size of the map serves as the counter, so the second report gets 700002. This relies on
  // reports never being removed singly, or an ID would be used twice.
  const id = String(700_000 + generatedReports.size + 1);
  const data = createPdf(title, createReportLines(database, parseParameters(parameters))).toString('base64');
  generatedReports.set(id, { name: `${name}.pdf`, data, encoding: 'application/pdf' });
  return `TRUE${id}`;
};
