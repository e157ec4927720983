// Writes `scripts/database/rows.ts`: the types of the rows in the local database, so that a misspelt column doesn't
// compile. The tables and columns are those of `xml/datamap.xml`. Their comments come from `tools/columnNotes.txt`.
import { readFileSync, writeFileSync } from 'node:fs';
import { SaxesParser } from 'saxes';

const readText = (path) => readFileSync(new URL(path, import.meta.url), 'utf8');

/** The office has separate tables for the inventory, and for the addresses and the insurance of a job. */
function localTableOf(officeTable) {
  if (officeTable === 'Inventory') return 'Remcost';
  return /^(Origin|Destination|Billing|Insurance)/.test(officeTable) ? 'Removal' : officeTable;
}

/** The data map describes a table in this way: `<Table><Id>Removal</Id><RNumber>rnumber</RNumber>…</Table>`. */
function readColumns() {
  const columnsByTable = new Map();
  const openElements = [];
  let columns;
  const parser = new SaxesParser();
  parser.on('opentag', ({ name }) => openElements.push(name));
  parser.on('closetag', () => openElements.pop());
  parser.on('text', (text) => {
    const [, parent, element] = openElements;
    if (parent !== 'Table' || openElements.length !== 3) return;
    if (element === 'Id') {
      const table = localTableOf(text);
      columns = columnsByTable.get(table) ?? new Set();
      columnsByTable.set(table, columns);
    } else columns.add(text);
  });
  parser.write(readText('../xml/datamap.xml')).close();
  return columnsByTable;
}

/** Splits a line such as "  rnumber: The number of the job." */
const parseNote = (line) => line.trim().split(/: (.*)/);

/** The first paragraph of `columnNotes.txt` explains its format. */
function readNotes() {
  const [, ...paragraphs] = readText('columnNotes.txt').trim().split('\n\n');
  return new Map(
    paragraphs.map((paragraph) => {
      const [[names, description], ...columnNotes] = paragraph.split('\n').map(parseNote);
      const [table, rowType = table] = names.split(' = ');
      const notes = columnNotes.map(([name, text]) => {
        const pattern = new RegExp(`^${name.replaceAll(/\W/g, '\\w+')}$`);
        return { name, text, pattern };
      });
      return [table, { rowType, description, notes }];
    }),
  );
}

const columnsByTable = readColumns();
const notesByTable = readNotes();
const sharedNotes = notesByTable.get('Shared').notes;
const rowTypeOf = (table) => notesByTable.get(table)?.rowType ?? table;

/** Returns names such as "Removal.rnumbr". */
function findUnknownNames() {
  const allColumns = [...columnsByTable.values()].flatMap((columns) => [...columns]);
  return [...notesByTable].flatMap(([table, { notes }]) => {
    const columns = table === 'Shared' ? allColumns : [...(columnsByTable.get(table) ?? [])];
    if (!columns.length) return table;
    const unknownNotes = notes.filter(({ pattern }) => !columns.some((column) => pattern.test(column)));
    return unknownNotes.map(({ name }) => `${table}.${name}`);
  });
}

function formatComment(text, indentation = '') {
  if (!text) return '';
  const singleLine = `${indentation}/** ${text} */`;
  if (singleLine.length <= 120) return `${singleLine}\n`;
  // Matches as many words as fit into a line, after " * ".
  const words = new RegExp(`\\S.{0,${116 - indentation.length}}(?= |$)`, 'g');
  const lines = ['/**', ...text.match(words).map((line) => ` * ${line}`), ' */'];
  return lines.map((line) => `${indentation}${line}\n`).join('');
}

/** A note on the table's own column takes precedence over a shared one. */
function formatRowType(table, columns) {
  const { description, notes = [] } = notesByTable.get(table) ?? {};
  const properties = [...columns].map((column) => {
    const note = [...notes, ...sharedNotes].find(({ pattern }) => pattern.test(column));
    return `${formatComment(note?.text, '  ')}  ${column}: string;\n`;
  });
  return `${formatComment(description)}export interface ${rowTypeOf(table)} extends Row {\n${properties.join('')}}\n`;
}

const unknownNames = findUnknownNames();
if (unknownNames.length) {
  console.error(`tools/columnNotes.txt describes what xml/datamap.xml doesn't have: ${unknownNames.join(', ')}`);
  process.exit(1);
}

writeFileSync(
  new URL('../scripts/database/rows.ts', import.meta.url),
  `// Written by "npm run types" from xml/datamap.xml and tools/columnNotes.txt. Change those files, and run it again.

/** What the rows of all tables have. */
export interface Row {
  /** The row ID on this device. The server has keys of its own. */
  tableID: number;
}

${[...columnsByTable].map(([table, columns]) => formatRowType(table, columns)).join('\n')}
/** The type of the rows in each local table. */
export interface Tables {
${[...columnsByTable.keys()].map((table) => `  ${table}: ${rowTypeOf(table)};\n`).join('')}}

export type TableName = keyof Tables;
`,
);
const columnCount = [...columnsByTable.values()].reduce((sum, columns) => sum + columns.size, 0);
console.log(`${columnsByTable.size} tables, ${columnCount} columns`);
