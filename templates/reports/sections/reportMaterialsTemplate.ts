import { html } from 'lit';
import type { Remcost } from '#database/rows';
import { hasActuals, shownPrice } from '#forms/materials/materialRows';
import { checkSetting, type ReportSettings } from '#forms/reports/build/settings';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { type Column, quantity, reportTable } from './reportTable';

/** A table for each type of material, in the order of the lines. */
export function reportMaterialsTemplate(lines: readonly Remcost[], settings: ReportSettings) {
  const [showsDate, actuals] = [checkSetting(settings, 'ShowMaterialsDate'), hasActuals(lines)];
  const columns: (Column<Remcost> | false)[] = [
    { title: 'Description', cell: ({ rcdesc }) => translate(rcdesc) },
    showsDate && { title: 'Date', look: 'day', cell: ({ rcdateiso }) => dates.display(rcdateiso) },
    showsDate && { title: 'Diary', look: 'place', cell: ({ rcdiary }) => translate(rcdiary) },
    { title: 'Est', look: 'figure narrow', cell: ({ rcest }) => strings.num(quantity(rcest)) },
    { title: 'Act', look: 'figure narrow', cell: ({ rcact }) => strings.num(quantity(rcact)) },
    checkSetting(settings, 'ShowPrice') && {
      title: html`${translate('Price')}<br>${translate('Ex Tax')}`,
      look: 'figure money',
      cell: (line) => strings.num(shownPrice(line, actuals)),
    },
  ];
  return [...new Set(lines.map(({ rctype }) => rctype))].map((type) =>
    reportTable(columns, [{ rows: lines.filter(({ rctype }) => rctype === type) }]),
  );
}
