import type { Remcost } from '#database/rows';
import { translate } from '#session/language/translation';
import { formatReportQuantity, reportTable } from './reportTable';

/** A table of the items that need special handling. */
export const reportSpecialTemplate = (rows: readonly Remcost[]) =>
  reportTable<Remcost>(
    [
      { title: 'Item', cell: ({ rcdesc }) => translate(rcdesc) },
      { title: 'Dest', className: 'place', cell: ({ rcto }) => translate(rcto.replace('Freight', '')) },
      { title: 'Qty', className: 'figure narrow', cell: ({ rcest }) => formatReportQuantity(rcest) },
    ],
    [{ rows }],
  );
