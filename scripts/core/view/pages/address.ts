import type { PageQuery } from './page';

/**
 * Some menu entries contain an address that isn't encoded, such as "100% done". `decodeURIComponent` would throw an
 * error for it.
 */
const decodeSafely = (text: string): string =>
  text.replace(/(?:%[0-9a-f]{2})+/gi, (codes) => {
    try {
      return decodeURIComponent(codes);
    } catch {
      return codes;
    }
  });

function parseQuery(query: string): PageQuery {
  const pairs = query.split('&').filter((pair) => pair !== '');
  return Object.fromEntries(
    pairs.map((pair) => {
      const separator = pair.indexOf('=');
      if (separator < 0) return [decodeSafely(pair), ''];
      return [decodeSafely(pair.slice(0, separator)), decodeSafely(pair.slice(separator + 1))];
    }),
  );
}

/** "views/menu.html?menu=Daily" is the page "menu" with the parameters `{ menu: 'Daily' }`. */
export function parseAddress(address: string): { name: string; params: PageQuery } {
  const queryStart = address.indexOf('?');
  const hasQuery = queryStart >= 0;
  const path = hasQuery ? address.slice(0, queryStart) : address;
  return {
    name: path.replace(/^views\//, '').replace(/\.html$/, ''),
    params: hasQuery ? parseQuery(address.slice(queryStart + 1)) : {},
  };
}

/** Encodes the values, and leaves out those that are undefined. */
export function addQuery(address: string, values: Record<string, string | number | undefined>): string {
  const pairs = Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([key, value]) => `${key}=${encodeURIComponent(value ?? '')}`);
  if (!pairs.length) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${pairs.join('&')}`;
}
