import type { OfficeRow } from '../company/createRows';
import { type OfficeDatabase, officeKeyColumn } from '../officeDatabase';
import { html } from './html';
import { officePage } from './officePage';
import { descriptiveColumns, tableTitles } from './tableTitles';

const LONGEST = 500;

/** What is too long for its cell shows whole under the mouse. */
const cell = (text = '') => (text.length < 30 ? html`<td>${text}</td>` : longCell(text.slice(0, LONGEST)));
const longCell = (text: string) => html`<td title="${text}">${text}</td>`;

/** In an `<img>` a file is a picture or nothing, whatever a device has sent. */
const content = ({ fiencoding = '', fidata = '', fidesc }: OfficeRow) =>
  fiencoding.startsWith('image/')
    ? html`<td><img src="data:${fiencoding};base64,${fidata}" alt="${fidesc}" height="120"></td>`
    : html`<td></td>`;

/** Every column in which something stands: the key, what tells most, and the rest. */
function columnsOf(rows: OfficeRow[], key: string): string[] {
  const filled = new Set(rows.flatMap((row) => Object.keys(row).filter((column) => row[column])));
  return [...new Set([key, ...['fidata', ...descriptiveColumns].filter((column) => filled.has(column)), ...filled])];
}

/** All rows of a table, those that changed last on top. */
export function tablePage(books: OfficeDatabase, table: string): string {
  const key = officeKeyColumn(table);
  const entries = books.storedRows(table).filter(({ isDeleted }) => !isDeleted);
  const rows = entries.sort((one, other) => other.changedAt.localeCompare(one.changedAt)).map(({ row }) => row);
  const columns = columnsOf(rows, key);
  const line = (row: OfficeRow) =>
    html`<tr id="${row[key]}">${columns.map((column) => (column === 'fidata' ? content(row) : cell(row[column])))}</tr>`;
  return officePage(
    tableTitles[table] ?? table,
    html`<p><a href="/office/">Practice office</a> · <a href="/office/${table}.json">${table}.json</a></p>`,
    html`<main class="wide"><section>${
      rows.length
        ? html`<table><tr>${columns.map((column) => html`<th>${column}</th>`)}</tr>${rows.map(line)}</table>`
        : 'Nothing yet.'
    }</section></main>`,
  );
}
