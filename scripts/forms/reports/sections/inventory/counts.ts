import { type Counted, type Entry, type Sum, summarize } from '#forms/inventory/totals/sums';
import { type Flagged, troublesOf } from '#records/items/checks/troubles';

export interface SummaryRow extends Sum {
  value: string;
}

export interface SummaryGroup {
  type: 'By Destination' | 'By Room' | 'Total';
  rows: SummaryRow[];
}

const rowOf = ({ name, rcto = name, ...sum }: Entry): SummaryRow => ({ ...sum, value: rcto || 'None' });

/** The inventory screen's sums, in the order in which the lines first name each place. Who signs has got what came. */
export function inventorySummary(lines: readonly (Counted & Flagged)[]): SummaryGroup[] {
  const { all, dests, rooms } = summarize(lines.filter((line) => !troublesOf(line).length));
  const groups: SummaryGroup[] = [
    { type: 'By Destination', rows: dests.map(rowOf) },
    { type: 'By Room', rows: rooms.map(rowOf) },
    { type: 'Total', rows: [{ ...all, value: 'Total' }] },
  ];
  return groups.filter(({ rows }) => rows.length);
}
