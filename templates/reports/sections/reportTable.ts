import '#styles/work/reportSections.css';
import { html, nothing } from 'lit';
import { translate } from '#session/language/translation';
import { toDecimal } from '#values/money';
import { varcheck } from '#values/varcheck';

export interface ReportColumn<Row> {
  /** A text is translated, markup isn't. */
  title: unknown;
  /** CSS classes of the heading and of each cell. */
  className?: string;
  cell(row: Row): unknown;
}

interface RowGroup<Row> {
  /** If this is undefined, the group has no heading row. */
  heading?: string;
  rows: readonly Row[];
}

interface TableOptions<Row> {
  rowClass?(row: Row): string;
  /** What is printed under a row, across all columns. */
  beneath?(row: Row): unknown;
}

/** The server may send back "1" as "1.00", and then a report that is already signed would seem to be changed. */
export const formatReportQuantity = (stored = ''): string =>
  varcheck.isNum(stored.trim()) ? toDecimal(stored).toFixed() : stored;

const columnHeading = <Row>({ title, className = '' }: ReportColumn<Row>) =>
  html`<th class=${className}>${typeof title === 'string' ? translate(title) : title}</th>`;

export function reportTable<Row>(
  allColumns: readonly (ReportColumn<Row> | false)[],
  groups: readonly RowGroup<Row>[],
  { rowClass, beneath }: TableOptions<Row> = {},
) {
  const columns = allColumns.filter((column) => column !== false);
  const fullWidthRow = (className: string, content: unknown) =>
    html`<tr class=${className}><td colspan=${columns.length}>${content}</td></tr>`;
  const drawRow = (row: Row) => {
    const cells = columns.map((column) => html`<td class=${column.className ?? nothing}>${column.cell(row)}</td>`);
    const tableRow = html`<tr class=${rowClass?.(row) || nothing}>${cells}</tr>`;
    const contentBeneath = beneath?.(row);
    return contentBeneath ? [tableRow, fullWidthRow('reportBeneath', contentBeneath)] : tableRow;
  };
  const body = groups.flatMap(({ heading, rows }) => [
    ...(heading === undefined ? [] : [fullWidthRow('reportGroup', heading)]),
    ...rows.flatMap(drawRow),
  ]);
  return html`
    <table class="reportTable ${columns.length > 4 ? 'manyColumns' : ''}">
      <thead><tr>${columns.map(columnHeading)}</tr></thead>
      <tbody>${body}</tbody>
    </table>`;
}
