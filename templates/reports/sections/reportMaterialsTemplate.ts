import { html } from 'lit';
import type { JobLine } from '#database/rows';
import { hasUsedQuantities, priceText } from '#forms/materials/materialRows';
import { checkSetting, type ReportSettings } from '#forms/reports/build/settings';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { formatReportQuantity, type ReportColumn, reportTable } from './reportTable';

export function reportMaterialsTemplate(materials: readonly JobLine[], settings: ReportSettings) {
  const showsDate = checkSetting(settings, 'ShowMaterialsDate');
  const isAnythingUsed = hasUsedQuantities(materials);
  const formatQuantity = (quantity: string) => strings.num(formatReportQuantity(quantity));
  const columns: (ReportColumn<JobLine> | false)[] = [
    { title: 'Description', cell: ({ rcdesc: description }) => translate(description) },
    showsDate && { title: 'Date', className: 'day', cell: ({ rcdateiso: date }) => dates.display(date) },
    showsDate && { title: 'Diary', className: 'place', cell: ({ rcdiary: diaryEntry }) => translate(diaryEntry) },
    { title: 'Est', className: 'figure narrow', cell: ({ rcest: estimated }) => formatQuantity(estimated) },
    { title: 'Act', className: 'figure narrow', cell: ({ rcact: used }) => formatQuantity(used) },
    checkSetting(settings, 'ShowPrice') && {
      title: html`${translate('Price')}<br>${translate('Ex Tax')}`,
      className: 'figure money',
      cell: (material) => strings.num(priceText(material, isAnythingUsed)),
    },
  ];
  const types = [...new Set(materials.map(({ rctype: type }) => type))];
  const materialsOfType = (type: string) => materials.filter(({ rctype }) => rctype === type);
  return types.map((type) => reportTable(columns, [{ rows: materialsOfType(type) }]));
}
