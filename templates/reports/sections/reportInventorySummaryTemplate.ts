import { volumeUnit } from '#core/summary/jobValues';
import type { SummaryGroup, SummaryRow } from '#forms/reports/sections/inventory/counts';
import { getSetting } from '#session/codes';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const figure = (value: number): string => strings.num(value.toFixed(2));

export function reportInventorySummaryTemplate(groups: readonly SummaryGroup[]) {
  const weightUnit = getSetting('PreferredWeightDisplay').value;
  const total = groups.at(-1)?.rows[0];
  return reportTable<SummaryRow>(
    [
      { title: '', cell: ({ value }) => translate(value) },
      { title: 'Qty', look: 'figure narrow', cell: ({ qty }) => qty },
      {
        title: `${translate('Vol')} (${volumeUnit()})`,
        look: 'figure money',
        cell: ({ vol }) => figure(vol),
      },
      weightUnit !== 'Disabled' && {
        title: weightUnit || 'Kgs',
        look: 'figure',
        cell: ({ kgs, lbs }) => figure(weightUnit.toLowerCase() === 'lbs' ? lbs : kgs),
      },
    ],
    groups.map(({ type, rows }) => ({ heading: type === 'Total' ? undefined : translate(type), rows })),
    { look: (row) => (row === total ? 'reportTotal' : '') },
  );
}
