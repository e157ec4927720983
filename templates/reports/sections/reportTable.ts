import '#styles/work/reportSections.css';
import { html, nothing } from 'lit';
import { translate } from '#session/language/translation';
import { amount } from '#values/money';
import { varcheck } from '#values/varcheck';

export interface Column<Row> {
  /** A text is translated; markup stands as it is. */
  title: unknown;
  /** Classes of the heading and of each cell. */
  look?: string;
  cell(row: Row): unknown;
}

interface RowGroup<Row> {
  /** Without one, the rows follow the column titles at once. */
  heading?: string;
  rows: readonly Row[];
}

interface Options<Row> {
  look?(row: Row): string;
  /** What stands under a row, across the whole table. */
  beneath?(row: Row): unknown;
}

/** Many an office writes a "1" back as "1.00", and the paper that was signed says the same. */
export const quantity = (stored = ''): string => (varcheck.isNum(stored.trim()) ? amount(stored).toFixed() : stored);

const title = <Row>({ title, look = '' }: Column<Row>) =>
  html`<th class=${look}>${typeof title === 'string' ? translate(title) : title}</th>`;

/** A table of a report. Columns that are `false` are left out. */
export function reportTable<Row>(
  offered: readonly (Column<Row> | false)[],
  groups: readonly RowGroup<Row>[],
  { look, beneath }: Options<Row> = {},
) {
  const columns = offered.filter((column) => column !== false);
  const across = (kind: string, content: unknown) =>
    html`<tr class=${kind}><td colspan=${columns.length}>${content}</td></tr>`;
  const line = (row: Row) => {
    const cells = columns.map((column) => html`<td class=${column.look ?? nothing}>${column.cell(row)}</td>`);
    const own = html`<tr class=${look?.(row) || nothing}>${cells}</tr>`;
    const more = beneath?.(row);
    return more ? [own, across('reportBeneath', more)] : own;
  };
  const body = groups.flatMap(({ heading, rows }) => [
    ...(heading === undefined ? [] : [across('reportGroup', heading)]),
    ...rows.flatMap(line),
  ]);
  return html`
    <table class="reportTable ${columns.length > 4 ? 'manyColumns' : ''}">
      <thead><tr>${columns.map(title)}</tr></thead>
      <tbody>${body}</tbody>
    </table>`;
}
