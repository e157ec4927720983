import type { Remcost } from '#database/rows';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';

const MOST = 8;

export type NamedLine = Pick<Remcost, 'rcdesc'>;

/** What an action is about, so that the user can see whether he means it: "2 × Chair · Sofa, two seats". */
export function listNames(lines: readonly NamedLine[]): string {
  const names = [...groupBy(lines, ({ rcdesc }) => translate(rcdesc))].map(([name, { length }]) =>
    length > 1 ? `${length} × ${name}` : name,
  );
  return [...names.slice(0, MOST), ...(names.length > MOST ? ['…'] : [])].join(' · ');
}

/** The same with their number: of many, a user doesn't count the names. */
export const listNamesWithCount = (lines: readonly NamedLine[]): string =>
  lines.length > 1 ? `${lines.length}: ${listNames(lines)}` : listNames(lines);
