import type { OfficeRow } from '../company/createRows';
import { createPdf } from '../company/work/pdf';
import type { OfficeDatabase } from '../officeDatabase';
import type { OfficeFile, OperationHandler } from './operationHandler';

const PIECE = 400_000;

const inPieces = ({ name, data, encoding }: OfficeFile): OfficeRow[] =>
  Array.from({ length: Math.max(1, Math.ceil(data.length / PIECE)) }, (_, place) => ({
    FileName: name,
    Encoding: encoding,
    Data: data.slice(place * PIECE, (place + 1) * PIECE),
  }));

const stored = (books: OfficeDatabase, wanted: string): OfficeFile | undefined => {
  const row = books.rows('File').find(({ fiid, fifilename }) => fiid === wanted || fifilename === wanted);
  return row && { name: row.fifilename ?? 'file', data: row.fidata ?? '', encoding: row.fiencoding ?? '' };
};

export const getFile: OperationHandler = ({ database, generatedReports }, { fields: { Params: wanted = '' } }) => {
  const found = generatedReports.get(wanted) ?? stored(database, wanted);
  return found ? { GetFile: inPieces(found) } : `FALSE The file ${wanted} was not found.`;
};

/** The photos of inventory lines. */
export const getImages: OperationHandler = ({ database }, { lists }) => {
  const wanted = new Set((lists.Objects ?? []).map(({ imageid }) => imageid));
  return { File: database.rows('File').filter(({ riid, fimref }) => wanted.has(riid) || wanted.has(fimref)) };
};

const parameters = (text: string): Record<string, string> =>
  Object.fromEntries(
    text
      .split(';')
      .filter(Boolean)
      .map((pair) => [pair.split(',')[0]!, pair.slice(pair.indexOf(',') + 1)]),
  );

function contents(books: OfficeDatabase, { rp, nfrom }: Record<string, string>): string[] {
  const object = books.rows('Code').find((row) => row.ctype === 'Object' && row.cnumber === nfrom);
  if (object) return [object.cnumber!, object.cdesc ?? '', object.cpacktypelist ?? '', object.clocation ?? ''];
  const lines = books.rows('Reminvent').filter((row) => row.rpidnumber === rp);
  const job = books.find('Removal', rp)?.row;
  return [
    `${rp ?? ''} ${job?.rname ?? ''}`,
    `${job?.rfadd1 ?? ''}, ${job?.rfsub ?? ''}`,
    '',
    ...lines.map(
      ({ rcroom = '', rcdesc = '', rcest = '', rccubetot = '' }) => `${rcroom}: ${rcest} x ${rcdesc}, ${rccubetot} m³`,
    ),
  ];
}

/** The office prints a document, and the device fetches it with the id that follows the "TRUE". */
export const generateReport: OperationHandler = (
  { database, generatedReports },
  { fields: { Name: name = '', Params: params = '' } },
) => {
  const title = database.rows('Code').find(({ ctype, ccode }) => ctype === 'Report' && ccode === name)?.cdesc ?? name;
  const id = String(700_000 + generatedReports.size + 1);
  const data = createPdf(title, contents(database, parameters(params))).toString('base64');
  generatedReports.set(id, { name: `${name}.pdf`, data, encoding: 'application/pdf' });
  return `TRUE${id}`;
};
