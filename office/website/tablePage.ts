/*
 * Renders one table of the office, with the row changed last on top and deleted rows left out. The
 * columns are chosen from what the rows hold, so a column that is empty in all of them does not
 * appear, unless it is the key. Each cell then becomes text or, for the contents of a file, a
 * picture.
 */
import type { OfficeRow } from '../company/createRows';
import { type OfficeDatabase, officeKeyColumn } from '../officeDatabase';
import { html } from './html';
import { officePage } from './officePage';
import { descriptiveColumns, tableTitles } from './tableTitles';

/** Longer texts may not fit into a column, so they are also in a tooltip. */
const MAX_VISIBLE_LENGTH = 30;
/**
 * Limits both the cell and its tooltip: of a text with 600 characters, each gets the first 500.
 */
const MAX_LENGTH = 500;

function textCell(text = '') {
  if (text.length < MAX_VISIBLE_LENGTH) return html`<td>${text}</td>`;
  const limitedText = text.slice(0, MAX_LENGTH);
  return html`<td title="${limitedText}">${limitedText}</td>`;
}

/** Shows the contents of a file if it is a picture. An `<img>` can't run scripts, whatever a device has sent. */
const fileCell = ({ fiencoding: mediaType = '', fidata: data = '', fidesc: description }: OfficeRow) =>
  mediaType.startsWith('image/')
    ? html`<td><img src="data:${mediaType};base64,${data}" alt="${description}" height="120"></td>`
    : html`<td></td>`;

function getVisibleColumns(rows: OfficeRow[], keyColumn: string): string[] {
  const filledColumns = new Set(rows.flatMap((row) => Object.keys(row).filter((column) => row[column])));
  const importantColumns = ['fidata', ...descriptiveColumns].filter((column) => filledColumns.has(column));
  // A Set keeps the first place of a duplicate, so the key leads, then the file and the
  // descriptive columns, then the rest in the order in which the rows brought them.
  return [...new Set([keyColumn, ...importantColumns, ...filledColumns])];
}

export function tablePage(database: OfficeDatabase, table: string): string {
  const keyColumn = officeKeyColumn(table);
  const rows = database
    .storedRows(table)
    .filter(({ isDeleted }) => !isDeleted)
    .sort((a, b) => b.changedAt.localeCompare(a.changedAt))
    .map(({ row }) => row);
  const columns = getVisibleColumns(rows, keyColumn);
  // The id is what a link with #key from the overview jumps to. A picture needs more than its own
  // column, so fileCell gets the whole row.
  const tableRow = (row: OfficeRow) =>
    html`<tr id="${row[keyColumn]}">${columns.map((column) => (column === 'fidata' ? fileCell(row) : textCell(row[column])))}</tr>`;
  return officePage(
    tableTitles[table] ?? table,
    html`<p><a href="/office/">Practice office</a> · <a href="/office/${table}.json">${table}.json</a></p>`,
    html`<main class="wide"><section>${
      rows.length
        ? html`<table><tr>${columns.map((column) => html`<th>${column}</th>`)}</tr>${rows.map(tableRow)}</table>`
        : 'Nothing yet.'
    }</section></main>`,
  );
}
