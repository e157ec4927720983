import type { PageQuery } from './page';

/** Decodes what was encoded and leaves the rest alone: the office writes bare blanks and stray "%" into its addresses. */
const decode = (text: string): string =>
  text.replace(/(?:%[0-9a-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });

function readQuery(query: string): PageQuery {
  const pairs = query.split('&').filter((pair) => pair !== '');
  return Object.fromEntries(
    pairs.map((pair) => {
      const end = pair.indexOf('=');
      return end < 0 ? [decode(pair), ''] : [decode(pair.slice(0, end)), decode(pair.slice(end + 1))];
    }),
  );
}

/** The page's name and its query, from an address such as "views/menu.html?menu=Daily". */
export function parseAddress(address: string): { name: string; params: PageQuery } {
  const mark = address.indexOf('?');
  const path = mark < 0 ? address : address.slice(0, mark);
  return {
    name: path.replace(/^views\//, '').replace(/\.html$/, ''),
    params: mark < 0 ? {} : readQuery(address.slice(mark + 1)),
  };
}

/** The address with these values in its query, encoded; an absent value is left out. */
export function addQuery(address: string, values: Record<string, string | number | undefined>): string {
  const pairs = Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key}=${encodeURIComponent(value ?? '')}`);
  if (!pairs.length) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${pairs.join('&')}`;
}
