import { plainDates } from '#values/time/dates';
import type { RowsByTable } from '../company/company';
import type { OfficeRow } from '../company/createRows';
import type { OfficeDatabase } from '../officeDatabase';
import { changeObjects, contentsOf, convertColumns, findObjectByCode, findObjects, objectOfLine } from './objectTables';
import type { OperationHandler, UserOperation } from './operationHandler';

const isObject = ({ ctype }: OfficeRow) => ctype === 'Object';

const isForJob = ({ fields }: UserOperation): boolean =>
  fields.ObjectTable === 'reminvent' || !['', '0', undefined].includes(fields.rpidnumber);

/** Only a move of a job's lines names them by their keys. Numbers that nobody knows are passed over. */
function objectsOf(books: OfficeDatabase, { fields, lists }: UserOperation): OfficeRow[] {
  const byKey = fields.Type === 'SetLocations' && fields.ObjectTable === 'reminvent';
  return (lists.Objects ?? []).flatMap((entry) =>
    byKey ? (objectOfLine(books, entry.objectnumber) ?? []) : findObjects(books, entry),
  );
}

/** The warehouse's screens hear nothing of jobs. */
const replyTo = (
  question: UserOperation,
  { Code, Reminvent }: Record<'Code' | 'Reminvent', OfficeRow[]>,
): RowsByTable =>
  isForJob(question) ? { Code, Reminvent: Reminvent.filter((line) => isOfJob(line, question)) } : { Code };

const isOfJob = ({ rpidnumber }: OfficeRow, { fields, lists }: UserOperation): boolean =>
  rpidnumber === (fields.rpidnumber || lists.Objects?.[0]?.rpidnumber);

const changeAll = (
  books: OfficeDatabase,
  question: UserOperation,
  cells: OfficeRow,
  objects = objectsOf(books, question),
): RowsByTable => replyTo(question, changeObjects(books, question.user, objects, cells));

const here = (clocation: string): OfficeRow => ({
  clocation,
  clocdate: plainDates.toDefault(),
  clocdateISO: plainDates.toIso(),
  cloctime: plainDates.toLongTime(),
});

/** Screens write these words for "none". */
const target = (text = ''): string => (text === 'NULL' || text === 'N/A' ? '' : text);

/** A container takes along what is in it. */
export const setLocations: OperationHandler = ({ database }, question) => {
  const place = target(question.fields.Location);
  const isKnown = database.rows('Code').some(({ ctype, ccode }) => ctype === 'Location' && ccode === place);
  if (place && !isKnown) return `FALSE There is no location ${place}.`;
  const moved = objectsOf(database, question).flatMap((object) => [object, ...contentsOf(database, object)]);
  return changeAll(database, question, here(place), moved);
};

/** A pallet is the outermost of an object's containers. */
export const setPallet: OperationHandler = ({ database }, question) => ({
  Code: objectsOf(database, question).flatMap((object) => {
    const cpackapplymore = [object.cpackapply, target(question.fields.Pallet)].filter(Boolean).join();
    return changeObjects(database, question.user, [object], { cpackapplymore }).Code;
  }),
});

export const unpack: OperationHandler = ({ database }, question) =>
  changeAll(database, question, { cpackapply: '', cpackapplymore: '', cpacktype: '' });

/** The highest reference and one more, with the letter that tells the kind. */
function newReference(books: OfficeDatabase, letter: 'A' | 'B' | 'P'): string {
  const start = letter === 'P' ? '3' : '2';
  const taken = books.rows('Code').filter((row) => isObject(row) && row.cnumber?.startsWith(start));
  return `${Math.max(...taken.map(({ cnumber }) => Number.parseInt(cnumber!, 10)), Number(start) * 10_000) + 1}${letter}`;
}

const newObject = (books: OfficeDatabase, user: string, cells: OfficeRow): OfficeRow => {
  const { row } = books.save('Code', { ctype: 'Object', ...cells }, user);
  return books.save('Code', { rowid: row.rowid!, ccode: row.rowid! }, user).row;
};

const newLine = (books: OfficeDatabase, { user, fields }: UserOperation, object: OfficeRow, diary = ''): OfficeRow =>
  books.save(
    'Reminvent',
    {
      rpidnumber: fields.rpidnumber!,
      rctype: 'Object',
      rcinvent: 'Y',
      rcactuals: 'A',
      rcest: '1',
      inid: object.ccode!,
      rcdiary: diary,
      ...convertColumns(object, 1),
    },
    user,
  ).row;

const editable =
  `cdesc cpacktypelist cspecial ciso ccomments cdepth cwidth cheight ckgs clbs ccondition cprojno csidemark
  csource cdate cseal1 cseal2 cseal3 cseal4 cseal5 cseal6`.split(/\s+/);

/** What a form may say of an object, from one screen as from the other; where it is and what it is in are not among that. */
function formCells(entry: OfficeRow): OfficeRow {
  const sides = { cdepth: entry.caselength, cwidth: entry.casewidth, cheight: entry.caseheight };
  const given = { ...sides, ...entry, ...convertColumns(entry, 0), cdateISO: entry.cdateiso };
  const isTaken = (column: string) => column === 'cdateISO' || editable.includes(column);
  return Object.fromEntries(
    Object.entries(given).filter(([column, text]) => isTaken(column) && text !== undefined),
  ) as OfficeRow;
}

/** The first entry is the container, an existing one when it comes with its id; the others go into it. */
export const setCasing: OperationHandler = ({ database }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  const known = findObjectByCode(database, entry.caseid);
  const objects = objectsOf(database, question);
  if (entry.caseid && known?.cextra !== 'Container') return 'FALSE The container was not found.';
  const inside = objects.flatMap((object) => contentsOf(database, object));
  if (known && [...objects, ...inside].includes(known)) return 'FALSE A container can not be packed into itself.';
  const fresh = { ...formCells(entry), cextra: 'Container', clocation: objects[0]?.clocation ?? '' };
  const container = known ?? newObject(database, question.user, { ...fresh, cnumber: newReference(database, 'P') });
  const packed = changeObjects(database, question.user, objects, {
    cpackapply: container.cnumber!,
    cpackapplymore: '',
    cpacktype: container.cpacktypelist ?? '',
    ...(container.clocation && here(container.clocation)),
  });
  const moved = container.clocation
    ? changeObjects(database, question.user, inside, here(container.clocation))
    : undefined;
  const line = known || !isForJob(question) ? [] : [newLine(database, question, container, entry.diary)];
  return replyTo(question, {
    Code: [container, ...packed.Code, ...(moved?.Code ?? [])],
    Reminvent: [...line, ...packed.Reminvent, ...(moved?.Reminvent ?? [])],
  });
};

export const saveObject: OperationHandler = ({ database }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  // Only a job's line has total weights, and its reply must not bring back the old ones.
  const { riid, rckgstotal, rclbstotal } = entry;
  if (riid && rckgstotal && rclbstotal && database.find('Reminvent', riid))
    database.save('Reminvent', { riid, rckgstotal, rclbstotal }, question.user);
  const [object] = findObjects(database, entry);
  if (object) return changeAll(database, question, formCells(entry), [object]);
  // A job may have a line that the warehouse has never seen.
  if (!database.find('Reminvent', entry.riid)) return 'FALSE The object was not found.';
  return {
    Reminvent: [
      database.save('Reminvent', { ...convertColumns(formCells(entry), 1), riid: entry.riid! }, question.user).row,
    ],
  };
};

const addOne =
  (cextra: 'Artwork' | 'Component'): OperationHandler =>
  ({ database }, question) => {
    const [entry = {}] = question.lists.Objects ?? [];
    const cnumber = newReference(database, cextra === 'Artwork' ? 'A' : 'B');
    const object = newObject(database, question.user, { ...convertColumns(entry, 0), cextra, cnumber });
    return { Code: [object], Reminvent: [newLine(database, question, object, entry.diary)] };
  };

export const addArtwork = addOne('Artwork');
export const addComponent = addOne('Component');

export const createCopies: OperationHandler = ({ database }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  const line = database.rows('Reminvent').find(({ rcbarcode }) => rcbarcode && rcbarcode === entry.rcbarcode);
  if (!line) return 'FALSE The object was not found.';
  const isPart = entry.component === 'true';
  const copy = () => {
    const cells = { ...convertColumns(line, 0), cnumber: newReference(database, isPart ? 'B' : 'A') };
    const part: OfficeRow = isPart ? { cextra: 'Component', cdeftype: entry.rcbarcode! } : {};
    return newObject(database, question.user, { ...cells, ...part });
  };
  const Code = Array.from({ length: Math.min(Number(entry.copies) || 0, 10) }, copy);
  return { Code, Reminvent: Code.map((object) => newLine(database, question, object, entry.diary)) };
};

const kinds = 'Container,Crate,Inventory,Location,Object,Storage';

/** What carries the text as its number, and what is in it or stands there. */
export const findByBarcode: OperationHandler = ({ database }, { fields }) => {
  const [, prefix, typed = ''] = /^(Partial:|Location:)?(.*)$/s.exec(fields.Barcode ?? '') ?? [];
  const text = typed.trim().toUpperCase();
  if (!text) return {};
  if (prefix === 'Location:') {
    return {
      Code: database
        .rows('Code')
        .filter(({ ctype, ccode }) => ctype === 'Location' && ccode?.toUpperCase().startsWith(text)),
    };
  }
  const types = (fields.BarcodeType || kinds).split(',');
  const isListed = ({ ctype, ccode }: OfficeRow) => ctype === 'Container' && !!findObjectByCode(database, ccode);
  const rows = database.rows('Code').filter((row) => types.includes(row.ctype!) && !isListed(row));
  const holds = (...texts: (string | undefined)[]) =>
    texts.some((part) => (prefix === 'Partial:' ? part?.toUpperCase().includes(text) : part?.toUpperCase() === text));
  const itself = rows.filter((row) => holds(row.cnumber, row.ccode, row.cshort, row.ciso));
  const inside = rows.filter((row) => !itself.includes(row) && holds(row.cpackapply, row.clocation));
  return { Code: fields.SelfOnly === 'Y' ? itself : [...itself, ...inside] };
};
