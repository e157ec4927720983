import { calculateInventoryTotals, type GroupSum, type Sum, type SummableItem } from '#forms/inventory/totals/sums';

export interface SummaryRow extends Sum {
  label: string;
}

export interface SummaryGroup {
  type: 'By Destination' | 'By Room' | 'Total';
  rows: SummaryRow[];
}

const createRow = ({ name, rcto: destination = name, ...sum }: GroupSum): SummaryRow => ({
  ...sum,
  label: destination || 'None',
});

export function inventorySummary(lines: readonly SummableItem[]): SummaryGroup[] {
  const { all, dests, rooms } = calculateInventoryTotals(lines);
  const groups: SummaryGroup[] = [
    { type: 'By Destination', rows: dests.map(createRow) },
    { type: 'By Room', rows: rooms.map(createRow) },
    { type: 'Total', rows: [{ ...all, label: 'Total' }] },
  ];
  return groups.filter(({ rows }) => rows.length);
}
