import '#styles/work/reportSections.css';
import { html, nothing } from 'lit';
import { translate } from '#session/language/translation';
import { toDecimal } from '#values/money';
import { varcheck } from '#values/varcheck';

export interface ReportColumn<Row> {
  /** A text is translated; markup stands as it is. */
  title: unknown;
  /** Classes of the heading and of each cell. */
  className?: string;
  cell(row: Row): unknown;
}

interface RowGroup<Row> {
  /** Without one, the rows follow the column titles at once. */
  heading?: string;
  rows: readonly Row[];
}

interface Options<Row> {
  rowClass?(row: Row): string;
  /** What stands under a row, across the whole table. */
  beneath?(row: Row): unknown;
}

/** Many an office writes a "1" back as "1.00", and the paper that was signed says the same. */
export const quantity = (stored = ''): string => (varcheck.isNum(stored.trim()) ? toDecimal(stored).toFixed() : stored);

const title = <Row>({ title, className = '' }: ReportColumn<Row>) =>
  html`<th class=${className}>${typeof title === 'string' ? translate(title) : title}</th>`;

/** A table of a report. Columns that are `false` are left out. */
export function reportTable<Row>(
  offered: readonly (ReportColumn<Row> | false)[],
  groups: readonly RowGroup<Row>[],
  { rowClass, beneath }: Options<Row> = {},
) {
  const columns = offered.filter((column) => column !== false);
  const across = (kind: string, content: unknown) =>
    html`<tr class=${kind}><td colspan=${columns.length}>${content}</td></tr>`;
  const line = (row: Row) => {
    const cells = columns.map((column) => html`<td class=${column.className ?? nothing}>${column.cell(row)}</td>`);
    const own = html`<tr class=${rowClass?.(row) || nothing}>${cells}</tr>`;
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
