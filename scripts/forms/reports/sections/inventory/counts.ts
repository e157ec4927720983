import { type Counted, type Entry, type Sum, shortDest, summarize } from '#forms/inventory/totals/sums';
import { type Flagged, troublesOf } from '#records/items/checks/troubles';

export interface SummaryRow extends Sum {
  value: string;
}

export interface SummaryGroup {
  type: 'By Destination' | 'By Room' | 'Total';
  rows: SummaryRow[];
}

function inOrder(entries: readonly Entry[], names: readonly string[]): SummaryRow[] {
  const byName = new Map(entries.map((entry) => [entry.name, entry]));
  return [...new Set(names)].flatMap((name) => {
    const entry = byName.get(name);
    return entry ? { ...entry, value: (entry.rcto ?? name) || 'None' } : [];
  });
}

/** The inventory screen's sums, in the order in which the lines first name each place. Who signs has got what came. */
export function inventorySummary(listed: readonly (Counted & Flagged)[]): SummaryGroup[] {
  const lines = listed.filter((line) => !troublesOf(line).length);
  const { all, dests, rooms } = summarize(lines);
  const groups: SummaryGroup[] = [
    {
      type: 'By Destination',
      rows: inOrder(
        dests,
        lines.map(({ rcto }) => shortDest(rcto)),
      ),
    },
    {
      type: 'By Room',
      rows: inOrder(
        rooms,
        lines.map(({ rcroom }) => rcroom),
      ),
    },
    { type: 'Total', rows: [{ ...all, value: 'Total' }] },
  ];
  return groups.filter(({ rows }) => rows.length);
}
