import type { JobLine } from '#database/rows';
import { translate } from '#session/language/translation';
import { groupBy } from '#values/lists';

const MAX_NAMES = 8;

export type NamedItem = Pick<JobLine, 'rcdesc'>;

/** Returns a text such as "2 × Chair · Sofa, two seats". */
export function listNames(items: readonly NamedItem[]): string {
  const itemsByName = groupBy(items, ({ rcdesc: name }) => translate(name));
  const names = [...itemsByName].map(([name, { length: count }]) => (count > 1 ? `${count} × ${name}` : name));
  const ellipsis = names.length > MAX_NAMES ? ['…'] : [];
  return [...names.slice(0, MAX_NAMES), ...ellipsis].join(' · ');
}

/** Returns a text such as "3: 2 × Chair · Sofa, two seats". */
export const listNamesWithCount = (items: readonly NamedItem[]): string =>
  items.length > 1 ? `${items.length}: ${listNames(items)}` : listNames(items);
