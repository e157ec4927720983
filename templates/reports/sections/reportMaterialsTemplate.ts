import { html } from 'lit';
import type { Remcost } from '#database/rows';
import { hasUsedQuantities, priceText } from '#forms/materials/materialRows';
import { checkSetting, type ReportSettings } from '#forms/reports/build/settings';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { formatReportQuantity, type ReportColumn, reportTable } from './reportTable';

/**
 * A table for each type of packing material, with the estimated and the used quantities. The types keep the order in
 * which they occur in the lines.
 */
export function reportMaterialsTemplate(lines: readonly Remcost[], settings: ReportSettings) {
  const showsDate = checkSetting(settings, 'ShowMaterialsDate');
  const hasActuals = hasUsedQuantities(lines);
  const columns: (ReportColumn<Remcost> | false)[] = [
    { title: 'Description', cell: ({ rcdesc }) => translate(rcdesc) },
    showsDate && { title: 'Date', className: 'day', cell: ({ rcdateiso }) => dates.display(rcdateiso) },
    showsDate && { title: 'Diary', className: 'place', cell: ({ rcdiary }) => translate(rcdiary) },
    { title: 'Est', className: 'figure narrow', cell: ({ rcest }) => strings.num(formatReportQuantity(rcest)) },
    { title: 'Act', className: 'figure narrow', cell: ({ rcact }) => strings.num(formatReportQuantity(rcact)) },
    checkSetting(settings, 'ShowPrice') && {
      title: html`${translate('Price')}<br>${translate('Ex Tax')}`,
      className: 'figure money',
      cell: (line) => strings.num(priceText(line, hasActuals)),
    },
  ];
  const types = [...new Set(lines.map(({ rctype }) => rctype))];
  return types.map((type) => reportTable(columns, [{ rows: lines.filter(({ rctype }) => rctype === type) }]));
}
