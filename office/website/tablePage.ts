import { type Books, keyColumn } from '../books';
import type { Cells } from '../company/table';
import { frame } from './frame';
import { html } from './html';
import { tableWords, telling } from './words';

const LONGEST = 500;

/** What is too long for its cell shows whole under the mouse. */
const cell = (text = '') => (text.length < 30 ? html`<td>${text}</td>` : longCell(text.slice(0, LONGEST)));
const longCell = (text: string) => html`<td title="${text}">${text}</td>`;

/** In an `<img>` a file is a picture or nothing, whatever a device has sent. */
const content = ({ fiencoding = '', fidata = '', fidesc }: Cells) =>
  fiencoding.startsWith('image/')
    ? html`<td><img src="data:${fiencoding};base64,${fidata}" alt="${fidesc}" height="120"></td>`
    : html`<td></td>`;

/** Every column in which something stands: the key, what tells most, and the rest. */
function columnsOf(rows: Cells[], key: string): string[] {
  const filled = new Set(rows.flatMap((row) => Object.keys(row).filter((column) => row[column])));
  return [...new Set([key, ...['fidata', ...telling].filter((column) => filled.has(column)), ...filled])];
}

/** All rows of a table, those that changed last on top. */
export function tablePage(books: Books, table: string): string {
  const key = keyColumn(table);
  const entries = books.entries(table).filter(({ gone }) => !gone);
  const rows = entries.sort((one, other) => other.changed.localeCompare(one.changed)).map(({ row }) => row);
  const columns = columnsOf(rows, key);
  const line = (row: Cells) =>
    html`<tr id="${row[key]}">${columns.map((column) => (column === 'fidata' ? content(row) : cell(row[column])))}</tr>`;
  return frame(
    tableWords[table] ?? table,
    html`<p><a href="/office/">Practice office</a> · <a href="/office/${table}.json">${table}.json</a></p>`,
    html`<main class="wide"><section>${
      rows.length
        ? html`<table><tr>${columns.map((column) => html`<th>${column}</th>`)}</tr>${rows.map(line)}</table>`
        : 'Nothing yet.'
    }</section></main>`,
  );
}
