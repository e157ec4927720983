/*
 * Hands out files as rows of limited size and prints reports on request. A report is built from
 * the books, kept in the desk's documents under a new id, and fetched later by a second request,
 * which looks there before it looks among the stored files. Fetching does not remove a document,
 * so it can be repeated.
 */
import type { Books } from '../books';
import type { Cells } from '../company/table';
import { pdf } from '../company/work/pdf';
import type { Answer, Document } from './answer';

/**
 * Counted in characters of the text. As a multiple of four it never cuts through a base64 group of
 * a report.
 */
const PIECE = 400_000;

/**
 * A text of 900,000 characters makes three rows, the last with 100,000. An empty one still makes
 * one row, so that the file's name arrives.
 */
const inPieces = ({ name, data, encoding }: Document): Cells[] =>
  Array.from({ length: Math.max(1, Math.ceil(data.length / PIECE)) }, (_, place) => ({
    FileName: name,
    Encoding: encoding,
    Data: data.slice(place * PIECE, (place + 1) * PIECE),
  }));

const stored = (books: Books, wanted: string): Document | undefined => {
  const row = books.rows('File').find(({ fiid, fifilename }) => fiid === wanted || fifilename === wanted);
  return row && { name: row.fifilename ?? 'file', data: row.fidata ?? '', encoding: row.fiencoding ?? '' };
};

export const getFile: Answer = ({ books, documents }, { fields: { Params: wanted = '' } }) => {
  const found = documents.get(wanted) ?? stored(books, wanted);
  return found ? { GetFile: inPieces(found) } : `FALSE The file ${wanted} was not found.`;
};

/** The photos of inventory lines. */
export const getImages: Answer = ({ books }, { lists }) => {
  const wanted = new Set((lists.Objects ?? []).map(({ imageid }) => imageid));
  return { File: books.rows('File').filter(({ riid, fimref }) => wanted.has(riid) || wanted.has(fimref)) };
};

/**
 * "rp,R10234;nfrom,5" becomes { rp: 'R10234', nfrom: '5' }. Only the first comma of a pair
 * divides, so a value may hold more of them.
 */
const parameters = (text: string): Record<string, string> =>
  Object.fromEntries(
    text
      .split(';')
      .filter(Boolean)
      .map((pair) => [pair.split(',')[0]!, pair.slice(pair.indexOf(',') + 1)]),
  );

function contents(books: Books, { rp, nfrom }: Record<string, string>): string[] {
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
export const report: Answer = ({ books, documents }, { fields: { Name: name = '', Params: params = '' } }) => {
  const title = books.rows('Code').find(({ ctype, ccode }) => ctype === 'Report' && ccode === name)?.cdesc ?? name;
  // With two documents waiting the next id is 700003. This stays unique as long as nothing is
  // taken out of the map.
  const id = String(700_000 + documents.size + 1);
  const data = pdf(title, contents(books, parameters(params))).toString('base64');
  documents.set(id, { name: `${name}.pdf`, data, encoding: 'application/pdf' });
  return `TRUE${id}`;
};
