import { type NamedSum, type Sum, type SummableLine, summarize } from '#forms/inventory/totals/sums';

export interface SummaryRow extends Sum {
  value: string;
}

export interface SummaryGroup {
  type: 'By Destination' | 'By Room' | 'Total';
  rows: SummaryRow[];
}

const rowOf = ({ name, rcto = name, ...sum }: NamedSum): SummaryRow => ({ ...sum, value: rcto || 'None' });

/** The inventory screen's sums, in the order in which the lines first name each place. */
export function inventorySummary(lines: readonly SummableLine[]): SummaryGroup[] {
  const { all, dests, rooms } = summarize(lines);
  const groups: SummaryGroup[] = [
    { type: 'By Destination', rows: dests.map(rowOf) },
    { type: 'By Room', rows: rooms.map(rowOf) },
    { type: 'Total', rows: [{ ...all, value: 'Total' }] },
  ];
  return groups.filter(({ rows }) => rows.length);
}
