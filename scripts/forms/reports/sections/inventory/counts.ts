import { type Counted, type Entry, type Sum, shortDest, summarize } from '#forms/inventory/totals/sums';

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

/** The inventory screen's sums, in the order in which the lines first name each place. */
export function inventorySummary(lines: readonly Counted[], volumeOf?: (stored: string) => string): SummaryGroup[] {
  const { all, dests, rooms } = summarize(lines, volumeOf);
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
