/*
 * Carries out what the warehouse and job screens do to objects: move, pack, unpack, add, copy,
 * edit and look up by barcode. An object is a row of Code, and a job may have a line for it in
 * Reminvent. Most requests first turn the listed entries into objects, then change them together
 * and answer with the rows that resulted. Refusals come back as a text before anything is saved,
 * except in saveObject, which may have stored total weights by then.
 */
import { dates } from '#values/time/dates';
import type { Books } from '../books';
import type { Tables } from '../company/company';
import type { Cells } from '../company/table';
import type { Answer, Question } from './answer';
import { change, contentsOf, convert, objectCoded, objectOfLine, objectsMeant } from './objectBooks';

const isObject = ({ ctype }: Cells) => ctype === 'Object';

const isForJob = ({ fields }: Question): boolean =>
  fields.ObjectTable === 'reminvent' || !['', '0', undefined].includes(fields.rpidnumber);

/** Only a move of a job's lines names them by their keys. Numbers that nobody knows are passed over. */
function objectsOf(books: Books, { fields, lists }: Question): Cells[] {
  // The two ways of naming must not be mixed: a line's key and an object's number are looked up
  // differently.
  const byKey = fields.Type === 'SetLocations' && fields.ObjectTable === 'reminvent';
  return (lists.Objects ?? []).flatMap((entry) =>
    byKey ? (objectOfLine(books, entry.objectnumber) ?? []) : objectsMeant(books, entry),
  );
}

/** The warehouse's screens hear nothing of jobs. */
const replyTo = (question: Question, { Code, Reminvent }: Record<'Code' | 'Reminvent', Cells[]>): Tables =>
  isForJob(question) ? { Code, Reminvent: Reminvent.filter((line) => isOfJob(line, question)) } : { Code };

/**
 * When the fields name no job, the first listed object tells which one is meant. Lines of other
 * jobs are left out of the reply.
 */
const isOfJob = ({ rpidnumber }: Cells, { fields, lists }: Question): boolean =>
  rpidnumber === (fields.rpidnumber || lists.Objects?.[0]?.rpidnumber);

const changeAll = (books: Books, question: Question, cells: Cells, objects = objectsOf(books, question)): Tables =>
  replyTo(question, change(books, question.user, objects, cells));

const here = (clocation: string): Cells => ({
  clocation,
  clocdate: dates.toDefault(),
  clocdateISO: dates.toIso(),
  cloctime: dates.toLongTime(),
});

/** Screens write these words for "none". */
const target = (text = ''): string => (text === 'NULL' || text === 'N/A' ? '' : text);

/** A container takes along what is in it. */
export const setLocations: Answer = ({ books }, question) => {
  // An empty place passes the check below: it takes the objects away from where they were, and the
  // date and time are still written.
  const place = target(question.fields.Location);
  const isKnown = books.rows('Code').some(({ ctype, ccode }) => ctype === 'Location' && ccode === place);
  if (place && !isKnown) return `FALSE There is no location ${place}.`;
  const moved = objectsOf(books, question).flatMap((object) => [object, ...contentsOf(books, object)]);
  return changeAll(books, question, here(place), moved);
};

/** A pallet is the outermost of an object's containers. */
export const setPallet: Answer = ({ books }, question) => ({
  Code: objectsOf(books, question).flatMap((object) => {
    // An object in 30001P that goes onto 30007P gets "30001P,30007P"; without a pallet "30001P"
    // remains. The text differs from object to object, which is why each one is changed
    // separately.
    const cpackapplymore = [object.cpackapply, target(question.fields.Pallet)].filter(Boolean).join();
    return change(books, question.user, [object], { cpackapplymore }).Code;
  }),
});

export const unpack: Answer = ({ books }, question) =>
  changeAll(books, question, { cpackapply: '', cpackapplymore: '', cpacktype: '' });

/** The highest reference and one more, with the letter that tells the kind. */
function newReference(books: Books, letter: 'A' | 'B' | 'P'): string {
  // Artwork and components share one series: after 20007B the next artwork is 20008A. The series'
  // base stands among the numbers compared, so the first one is 20001, or 30001 for a container,
  // even when no object exists yet.
  const start = letter === 'P' ? '3' : '2';
  const taken = books.rows('Code').filter((row) => isObject(row) && row.cnumber?.startsWith(start));
  return `${Math.max(...taken.map(({ cnumber }) => Number.parseInt(cnumber!, 10)), Number(start) * 10_000) + 1}${letter}`;
}

const newObject = (books: Books, user: string, cells: Cells): Cells => {
  const { row } = books.save('Code', { ctype: 'Object', ...cells }, user);
  // The key is given out by the first save, so the code that repeats it can only be written by a
  // second one.
  return books.save('Code', { rowid: row.rowid!, ccode: row.rowid! }, user).row;
};

/**
 * The line points to its object by ccode, so the object must have been through newObject before.
 * What is converted from the object comes last and wins over the defaults above it.
 */
const newLine = (books: Books, { user, fields }: Question, object: Cells, diary = ''): Cells =>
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
      ...convert(object, 1),
    },
    user,
  ).row;

const editable =
  `cdesc cpacktypelist cspecial ciso ccomments cdepth cwidth cheight ckgs clbs ccondition cprojno csidemark
  csource cdate cseal1 cseal2 cseal3 cseal4 cseal5 cseal6`.split(/\s+/);

/** What a form may say of an object, from one screen as from the other; where it is and what it is in are not among that. */
function formCells(entry: Cells): Cells {
  const sides = { cdepth: entry.caselength, cwidth: entry.casewidth, cheight: entry.caseheight };
  const given = { ...sides, ...entry, ...convert(entry, 0), cdateISO: entry.cdateiso };
  const isTaken = (column: string) => column === 'cdateISO' || editable.includes(column);
  // Columns that the form did not send are dropped, as an undefined cell would overwrite the
  // stored one in a save. An empty text is kept and clears its cell.
  return Object.fromEntries(
    Object.entries(given).filter(([column, text]) => isTaken(column) && text !== undefined),
  ) as Cells;
}

/** The first entry is the container, an existing one when it comes with its id; the others go into it. */
export const setCasing: Answer = ({ books }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  const known = objectCoded(books, entry.caseid);
  const objects = objectsOf(books, question);
  if (entry.caseid && known?.cextra !== 'Container') return 'FALSE The container was not found.';
  const inside = objects.flatMap((object) => contentsOf(books, object));
  // Rows are compared by identity, and a save puts a new row in place of the old one. The check
  // therefore has to come before the first save, which also means that a refused request leaves no
  // new container behind.
  if (known && [...objects, ...inside].includes(known)) return 'FALSE A container can not be packed into itself.';
  // A new container stands where the first object stands, and the others are then moved there with
  // it.
  const fresh = { ...formCells(entry), cextra: 'Container', clocation: objects[0]?.clocation ?? '' };
  const container = known ?? newObject(books, question.user, { ...fresh, cnumber: newReference(books, 'P') });
  const packed = change(books, question.user, objects, {
    cpackapply: container.cnumber!,
    cpackapplymore: '',
    cpacktype: container.cpacktypelist ?? '',
    ...(container.clocation && here(container.clocation)),
  });
  // What the packed objects contain changes only its place. It stays in its own container, so
  // cpackapply is not touched here.
  const moved = container.clocation ? change(books, question.user, inside, here(container.clocation)) : undefined;
  // A known container gets no further line, and one made in the warehouse has no job to get a line
  // for.
  const line = known || !isForJob(question) ? [] : [newLine(books, question, container, entry.diary)];
  return replyTo(question, {
    Code: [container, ...packed.Code, ...(moved?.Code ?? [])],
    Reminvent: [...line, ...packed.Reminvent, ...(moved?.Reminvent ?? [])],
  });
};

export const saveObject: Answer = ({ books }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  // Only a job's line has total weights, and its reply must not bring back the old ones.
  const { riid, rckgstotal, rclbstotal } = entry;
  if (riid && rckgstotal && rclbstotal && books.find('Reminvent', riid))
    books.save('Reminvent', { riid, rckgstotal, rclbstotal }, question.user);
  const [object] = objectsMeant(books, entry);
  if (object) return changeAll(books, question, formCells(entry), [object]);
  // A job may have a line that the warehouse has never seen.
  if (!books.find('Reminvent', entry.riid)) return 'FALSE The object was not found.';
  // The line's key is written last, so that nothing from the form can direct the save to another
  // row.
  return {
    Reminvent: [books.save('Reminvent', { ...convert(formCells(entry), 1), riid: entry.riid! }, question.user).row],
  };
};

const addOne =
  (cextra: 'Artwork' | 'Component'): Answer =>
  ({ books }, question) => {
    const [entry = {}] = question.lists.Objects ?? [];
    const cnumber = newReference(books, cextra === 'Artwork' ? 'A' : 'B');
    // The kind and the new number follow the converted entry, so they win over what the form says.
    const object = newObject(books, question.user, { ...convert(entry, 0), cextra, cnumber });
    return { Code: [object], Reminvent: [newLine(books, question, object, entry.diary)] };
  };

export const addArtwork = addOne('Artwork');
export const addComponent = addOne('Component');

export const createCopies: Answer = ({ books }, question) => {
  const [entry = {}] = question.lists.Objects ?? [];
  // Lines without a barcode are skipped, or a request without one would match the first of them.
  const line = books.rows('Reminvent').find(({ rcbarcode }) => rcbarcode && rcbarcode === entry.rcbarcode);
  if (!line) return 'FALSE The object was not found.';
  const isPart = entry.component === 'true';
  // Each copy is saved before the next asks for a reference, so three copies get 20008A, 20009A
  // and 20010A. Reading the number once outside would give all of them the same.
  const copy = () => {
    const cells = { ...convert(line, 0), cnumber: newReference(books, isPart ? 'B' : 'A') };
    const part: Cells = isPart ? { cextra: 'Component', cdeftype: entry.rcbarcode! } : {};
    return newObject(books, question.user, { ...cells, ...part });
  };
  // "12" makes ten copies; a text that is no number, or a negative one, makes none.
  const Code = Array.from({ length: Math.min(Number(entry.copies) || 0, 10) }, copy);
  return { Code, Reminvent: Code.map((object) => newLine(books, question, object, entry.diary)) };
};

const kinds = 'Container,Crate,Inventory,Location,Object,Storage';

/** What carries the text as its number, and what is in it or stands there. */
export const barcode: Answer = ({ books }, { fields }) => {
  // "Partial:r1" gives the prefix "Partial:" and the text "R1". The s flag lets the pattern take
  // line breaks too, so it fits whatever was scanned.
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
  // A container may be in the books both as a row of its own type and as an object with the same
  // code. The object is enough, so the other row is left out.
  const isListed = ({ ctype, ccode }: Cells) => ctype === 'Container' && !!objectCoded(books, ccode);
  const rows = books.rows('Code').filter((row) => types.includes(row.ctype!) && !isListed(row));
  const holds = (...texts: (string | undefined)[]) =>
    texts.some((part) => (prefix === 'Partial:' ? part?.toUpperCase().includes(text) : part?.toUpperCase() === text));
  const itself = rows.filter((row) => holds(row.cnumber, row.ccode, row.cshort, row.ciso));
  // Only the direct container counts here, not the pallet in cpackapplymore. A row that was found
  // by its own number is not listed twice.
  const inside = rows.filter((row) => !itself.includes(row) && holds(row.cpackapply, row.clocation));
  return { Code: fields.SelfOnly === 'Y' ? itself : [...itself, ...inside] };
};
