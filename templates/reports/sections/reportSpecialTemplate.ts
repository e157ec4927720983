/*
 * Lists job lines in a report table as one group without a heading: description, destination and
 * quantity. The cells translate the stored texts themselves, since `reportTable` does this for
 * column titles but not for cells.
 */
import type { JobLine } from '#database/rows';
import { translate } from '#session/language/translation';
import { formatReportQuantity, reportTable } from './reportTable';

export const reportSpecialTemplate = (items: readonly JobLine[]) =>
  reportTable<JobLine>(
    [
      { title: 'Item', cell: ({ rcdesc: description }) => translate(description) },
      {
        title: 'Dest',
        className: 'place',
        cell: ({ rcto: destination }) => translate(destination.replace('Freight', '')), // "Sea" for "Sea Freight"
      },
      { title: 'Qty', className: 'figure narrow', cell: ({ rcest: quantity }) => formatReportQuantity(quantity) },
    ],
    [{ rows: items }],
  );
