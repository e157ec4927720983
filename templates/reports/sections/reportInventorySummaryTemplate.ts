import type { SummaryGroup, SummaryRow } from '#forms/reports/sections/inventory/counts';
import { getSetting } from '#session/codes';
import { volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const formatSum = (value: number, decimals = 2): string => strings.num(value.toFixed(decimals));

/** A table with quantity, volume and weight of the inventory, for each destination, each room and in total. */
export function reportInventorySummaryTemplate(groups: readonly SummaryGroup[]) {
  const weightUnit = getSetting('PreferredWeightDisplay').value;
  const totalRow = groups.at(-1)?.rows[0];
  return reportTable<SummaryRow>(
    [
      { title: '', cell: ({ value }) => translate(value) },
      { title: 'Qty', className: 'figure narrow', cell: ({ qty }) => qty },
      {
        title: `${translate('Vol')} (${volumeUnit()})`,
        className: 'figure money',
        cell: ({ vol }) => formatSum(vol),
      },
      weightUnit !== 'Disabled' && {
        title: weightUnit || 'Kgs',
        className: 'figure',
        cell: ({ kgs, lbs }) => (weightUnit.toLowerCase() === 'lbs' ? formatSum(lbs, 0) : formatSum(kgs)),
      },
    ],
    groups.map(({ type, rows }) => ({ heading: type === 'Total' ? undefined : translate(type), rows })),
    { rowClass: (row) => (row === totalRow ? 'reportTotal' : '') },
  );
}
