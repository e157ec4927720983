/*
 * Checks how `parseAddress` splits an address into name and parameters, and that it reads back
 * what `addQuery` writes.
 */
import { expect, test } from 'vitest';
import { addQuery, parseAddress } from './address';

// "50%25" is decoded to "50%", but text that can't be decoded, such as "100% done", stays as it
// is.
test.each([
  ['views/menu.html?menu=Daily&type=List', 'menu', { menu: 'Daily', type: 'List' }],
  ['jobs.html', 'jobs', {}],
  ['review.html?settitle=3. Pack up&lock=true', 'review', { settitle: '3. Pack up', lock: 'true' }],
  [
    'review.html?settitle=100% done&type=50%25&name=%E4%',
    'review',
    { settitle: '100% done', type: '50%', name: '%E4%' },
  ],
  ['menu.html?menu=&open&&where=a=b', 'menu', { menu: '', open: '', where: 'a=b' }],
])('the address %s is parsed', (address, name, params) => {
  expect(parseAddress(address)).toEqual({ name, params });
});

test('a title or a sub-menu survives in an address, whatever characters it contains', () => {
  const values = { settitle: '3. Pack & Load = 100%', submenu: 'Fragen & Möbel?#+' };
  // The second address already has a query, whose `menu` `toMatchObject` tolerates.
  for (const address of ['views/menu.html', 'views/menu.html?menu=Jobs']) {
    expect(parseAddress(addQuery(address, values)).params).toMatchObject(values);
  }
});
