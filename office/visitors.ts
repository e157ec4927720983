import { dates } from '../scripts/core/values/dates';
import { type Books, keyColumn } from './books';
import { onDay } from './company/company';
import type { Cells } from './company/table';

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, (char) => escapes[char]!);

/** A plain page for people who want to see what the office holds. */
export function overview(books: Books): string {
  const line = (table: string) =>
    `<tr><td><a href="/office/${escapeHtml(table)}.json">${escapeHtml(table)}</a></td><td>${books.rows(table).length}</td></tr>`;
  return `<!DOCTYPE html><html lang="en"><head><meta charset="utf-8"><title>Practice office</title>
<meta name="viewport" content="width=device-width">
<style>body{font:17px/1.5 system-ui;margin:2em auto;max-width:36em;padding:0 1em}td{padding:.3em 2em .3em 0}</style></head>
<body><h1>Practice office</h1><p>Lantern Removals, a sample company. Sign in to the app as JS or KB with the password "practice".</p>
<table>${books.names().sort().map(line).join('')}</table></body></html>`;
}

/** A message from the office to a colleague's inbox, written now. */
export const blankMessage = (): Cells => ({
  ...{ chtype: 'Message', chtable: 'Message', chfolder: 'inbox', chread: 'N' },
  ...{ chfrom: 'OFFICE', chfromname: 'Office', chfrompayid: '100' },
  ...{ chdate: dates.toDefault(), chdateiso: dates.toIso() },
  ...{ chtime: dates.toShortTime(), chtimeint: dates.toShortTime().replace(':', '') },
});

const asTexts = (cells: Cells): Cells =>
  Object.fromEntries(Object.entries(cells).map(([column, value]) => [column, String(value ?? '')]));

/** Another user in the office changes rows, adds them, or deletes those that say "deleted". Days may be "@0", "@1" … */
export const editRows = (books: Books, table: string, sent: Cells | Cells[]): Cells[] =>
  [sent].flat().flatMap(({ deleted, ...cells }) => {
    const key = cells[keyColumn(table)];
    const blank = table === 'Chat' && !key ? blankMessage() : {};
    const entry = deleted
      ? books.remove(table, String(key), 'OFFICE')
      : books.save(table, { ...blank, ...onDay(asTexts(cells), new Date()) }, 'OFFICE');
    return entry ? [entry.row] : [];
  });
