import type { SummaryGroup, SummaryRow } from '#forms/reports/sections/inventory/counts';
import { getSetting } from '#session/codes';
import { volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const formatSum = (value: number, decimals = 2): string => strings.num(value.toFixed(decimals));

export function reportInventorySummaryTemplate(groups: readonly SummaryGroup[]) {
  const weightUnit = getSetting('PreferredWeightDisplay').value;
  const isInPounds = weightUnit.toLowerCase() === 'lbs';
  const totalRow = groups.at(-1)?.rows[0];
  return reportTable<SummaryRow>(
    [
      { title: '', cell: ({ label: destinationOrRoom }) => translate(destinationOrRoom) },
      { title: 'Qty', className: 'figure narrow', cell: ({ qty }) => qty },
      {
        title: `${translate('Vol')} (${volumeUnit()})`,
        className: 'figure money',
        cell: ({ vol: volume }) => formatSum(volume),
      },
      weightUnit !== 'Disabled' && {
        title: weightUnit || 'Kgs',
        className: 'figure',
        cell: ({ kgs, lbs }) => (isInPounds ? formatSum(lbs, 0) : formatSum(kgs)),
      },
    ],
    groups.map(({ type, rows }) => ({ heading: type === 'Total' ? undefined : translate(type), rows })),
    { rowClass: (row) => (row === totalRow ? 'reportTotal' : '') },
  );
}
