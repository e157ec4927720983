// Writes the row types of the local tables from the data map, so that a misspelt column does not compile.
import { readFileSync, writeFileSync } from 'node:fs';
import { SaxesParser } from 'saxes';

const map = readFileSync(new URL('../xml/datamap.xml', import.meta.url), 'utf8');
const target = new URL('../scripts/database/rows.ts', import.meta.url);

/** Groups of fields that the office keeps apart and the device keeps in one table. */
const folded = { Inventory: 'Remcost', Insurance: 'Removal' };
const localTable = (name) => folded[name] ?? (/^(Origin|Destination|Billing)/.test(name) ? 'Removal' : name);

const tables = new Map();
const parser = new SaxesParser();
const path = [];
let columns;
parser.on('opentag', (tag) => path.push(tag.name));
parser.on('closetag', () => path.pop());
parser.on('text', (text) => {
  if (path[1] !== 'Table' || path.length !== 3) return;
  if (path[2] !== 'Id') return void columns.add(text);
  columns = tables.get(localTable(text)) ?? new Set();
  tables.set(localTable(text), columns);
});
parser.write(map).close();

const text = [...tables].map(
  ([name, columns]) =>
    `export interface ${name} extends Row {\n${[...columns].map((c) => `  ${c}: string;\n`).join('')}}\n`,
);
writeFileSync(
  target,
  `// Written by tools/rowTypes.mjs from xml/datamap.xml: change the map, then run it again.

/** What every stored row carries; a new row has no row id yet. */
export interface Row {
  tableID: number;
}

${text.join('\n')}
/** The local tables by name. */
export interface Tables {
${[...tables.keys()].map((name) => `  ${name}: ${name};\n`).join('')}}

export type TableName = keyof Tables;
`,
);
console.log(`${tables.size} tables, ${[...tables.values()].reduce((sum, t) => sum + t.size, 0)} columns`);
