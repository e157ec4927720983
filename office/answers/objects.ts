import { dates } from '#values/dates';
import type { Books } from '../books';
import type { Tables } from '../company/company';
import type { Cells } from '../company/table';
import type { Answer, Question } from './answer';

/** An object stands in the books twice: as the warehouse knows it, and as a line of the job that it belongs to. */
const columns: [line: string, code: string][] = [
  ['rcbarcode', 'cnumber'],
  ['rcclientnumber', 'cextra'],
  ['rcdesc', 'cdesc'],
  ['rcitemmake', 'cpacktypelist'],
  ['rcitemfinish', 'cspecial'],
  ['rcclientref', 'ciso'],
  ['rcitemcomment', 'ccomments'],
  ['rcparent', 'cdeftype'],
  ['rcpackshortcut', 'cpackapply'],
  ['rcpacktype', 'cpacktype'],
  ['rclocation', 'clocation'],
  ['rclocdate', 'clocdate'],
  ['rclocdateISO', 'clocdateISO'],
  ['rcloctime', 'cloctime'],
  ['rcdepth', 'cdepth'],
  ['rcwidth', 'cwidth'],
  ['rcheight', 'cheight'],
  ['rckgs', 'ckgs'],
  ['rclbs', 'clbs'],
  ['rccondition', 'ccondition'],
];

const convert = (cells: Cells, from: 0 | 1): Cells =>
  Object.fromEntries(columns.flatMap((pair) => (pair[from] in cells ? [[pair[1 - from]!, cells[pair[from]]!]] : [])));

const isObject = ({ ctype }: Cells) => ctype === 'Object';
const inWarehouse = (books: Books, number: string | undefined): Cells | undefined =>
  number ? books.rows('Code').find((row) => isObject(row) && [row.cnumber, row.ccode].includes(number)) : undefined;
const onJobs = (books: Books, number: string | undefined): Cells[] =>
  number ? books.rows('Reminvent').filter(({ rcbarcode, riid }) => rcbarcode === number || riid === number) : [];

/** Changes an object in both places; the columns are those of the warehouse. */
function change(books: Books, user: string, number: string, cells: Cells): Tables {
  const lines = onJobs(books, number);
  const code = inWarehouse(books, number) ?? inWarehouse(books, lines[0]?.rcbarcode);
  return {
    Code: code ? [books.save('Code', { ...cells, rowid: code.rowid! }, user).row] : [],
    Reminvent: lines.map(({ riid }) => books.save('Reminvent', { ...convert(cells, 1), riid: riid! }, user).row),
  };
}

const numbersOf = ({ lists }: Question): string[] =>
  (lists.Objects ?? []).map(({ objectnumber, cnumber }) => objectnumber || cnumber || '').filter(Boolean);

const isForJob = ({ fields }: Question): boolean =>
  fields.ObjectTable === 'reminvent' || !['', '0', undefined].includes(fields.rpidnumber);

function changeAll(books: Books, question: Question, cells: Cells): Tables {
  const parts = numbersOf(question).map((number) => change(books, question.user, number, cells));
  const table = isForJob(question) ? 'Reminvent' : 'Code';
  return { [table]: parts.flatMap((part) => part[table]!) };
}

const here = (clocation: string): Cells => ({
  clocation,
  clocdate: dates.toDefault(),
  clocdateISO: dates.toIso(),
  cloctime: dates.toLongTime(),
});

/** Screens write these words for "none". */
const target = (text = ''): string => (text === 'NULL' || text === 'N/A' ? '' : text);

export const setLocations: Answer = ({ books }, question) =>
  changeAll(books, question, here(target(question.fields.Location)));

export const setPallet: Answer = ({ books }, question) =>
  changeAll(books, question, { cpackapplymore: target(question.fields.Pallet) });

export const unpack: Answer = ({ books }, question) => changeAll(books, question, { cpackapply: '', cpacktype: '' });

/** The highest reference and one more, with the letter that tells the kind. */
function newReference(books: Books, letter: 'A' | 'B' | 'P'): string {
  const start = letter === 'P' ? '3' : '2';
  const taken = books.rows('Code').filter((row) => isObject(row) && row.cnumber?.startsWith(start));
  return `${Math.max(...taken.map(({ cnumber }) => Number.parseInt(cnumber!, 10)), Number(start) * 10_000) + 1}${letter}`;
}

const newObject = (books: Books, user: string, cells: Cells): Cells => {
  const { row } = books.save('Code', { ctype: 'Object', ...cells }, user);
  return books.save('Code', { rowid: row.rowid!, ccode: row.rowid! }, user).row;
};

const newLine = (books: Books, { user, fields }: Question, object: Cells, diary = ''): Cells =>
  books.save(
    'Reminvent',
    {
      ...{ rpidnumber: fields.rpidnumber!, rctype: 'Object', rcinvent: 'Y', rcactuals: 'A', rcest: '1' },
      ...{ inid: object.ccode!, rcdiary: diary },
      ...convert(object, 1),
    },
    user,
  ).row;

/** Form fields of a new container go by other names, from one screen as from the other. */
const containerFrom = (entry: Cells): Cells => ({
  cextra: 'Container',
  cdesc: entry.rcdesc || entry.cdesc || '',
  cpacktypelist: entry.rcitemmake || entry.cpacktypelist || '',
  cdepth: entry.caselength || entry.cdepth || '',
  cwidth: entry.casewidth || entry.cwidth || '',
  cheight: entry.caseheight || entry.cheight || '',
  ckgs: entry.rckgs || entry.ckgs || '',
});

/** The first entry is the container, an existing one when it comes with its id; the others go into it. */
export const setCasing: Answer = ({ books }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  const known = inWarehouse(books, entry.caseid);
  const container =
    known ?? newObject(books, question.user, { ...containerFrom(entry), cnumber: newReference(books, 'P') });
  const packed = changeAll(books, question, {
    cpackapply: container.cnumber!,
    cpacktype: container.cpacktypelist ?? '',
  });
  if (!isForJob(question)) return { Code: [container, ...packed.Code!] };
  const line = known ? [] : [newLine(books, question, container, entry.diary)];
  return { Reminvent: [...line, ...packed.Reminvent!] };
};

export const saveObject: Answer = ({ books }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  const isLine = isForJob(question);
  const number = isLine ? entry.rcbarcode || entry.riid : entry.cnumber;
  if (!number) return 'FALSE The object has no number.';
  const changed = change(books, question.user, number, isLine ? convert(entry, 0) : convert(convert(entry, 1), 0));
  return isLine ? { Reminvent: changed.Reminvent! } : { Code: changed.Code! };
};

const addOne =
  (cextra: 'Artwork' | 'Component'): Answer =>
  ({ books }, question) => {
    const [entry = {}] = question.lists.Objects ?? [];
    const cnumber = newReference(books, cextra === 'Artwork' ? 'A' : 'B');
    const object = newObject(books, question.user, { ...convert(entry, 0), cextra, cnumber });
    return { Reminvent: [newLine(books, question, object, entry.diary)] };
  };

export const addArtwork = addOne('Artwork');
export const addComponent = addOne('Component');

export const createCopies: Answer = ({ books }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  const [line] = onJobs(books, entry.rcbarcode);
  if (!line) return 'FALSE The object was not found.';
  const isPart = entry.component === 'true';
  const copy = () => {
    const cells = { ...convert(line, 0), cnumber: newReference(books, isPart ? 'B' : 'A') };
    const part: Cells = isPart ? { cextra: 'Component', cdeftype: entry.rcbarcode! } : {};
    return newLine(books, question, newObject(books, question.user, { ...cells, ...part }), entry.diary);
  };
  return { Reminvent: Array.from({ length: Math.min(Number(entry.copies) || 0, 10) }, copy) };
};

const kinds = 'Container,Crate,Inventory,Location,Object,Storage';

/** What carries the text as its number, and what is in it or stands there. */
export const barcode: Answer = ({ books }, { fields }) => {
  const [, prefix, typed = ''] = /^(Partial:|Location:)?(.*)$/s.exec(fields.Barcode ?? '') ?? [];
  const text = typed.trim().toUpperCase();
  if (!text) return {};
  if (prefix === 'Location:') {
    return {
      Code: books
        .rows('Code')
        .filter(({ ctype, ccode }) => ctype === 'Location' && ccode?.toUpperCase().startsWith(text)),
    };
  }
  const types = (fields.BarcodeType || kinds).split(',');
  const rows = books.rows('Code').filter(({ ctype }) => types.includes(ctype!));
  const holds = (...texts: (string | undefined)[]) =>
    texts.some((part) => (prefix === 'Partial:' ? part?.toUpperCase().includes(text) : part?.toUpperCase() === text));
  const itself = rows.filter((row) => holds(row.cnumber, row.ccode, row.cshort, row.ciso));
  const inside = rows.filter((row) => !itself.includes(row) && holds(row.cpackapply, row.clocation));
  return { Code: fields.SelfOnly === 'Y' ? itself : [...itself, ...inside] };
};
