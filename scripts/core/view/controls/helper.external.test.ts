/*
 * Pins down how the helper functions treat nested data, null and missing input. They are called
 * through helper, so the tests also fail if it stops passing them on.
 */
import { expect, test } from 'vitest';
import { helper } from './helper';

test('extend copies what it takes from the source, so that later changes of the copy leave the source alone', () => {
  const source = { nested: { a: 1 }, list: [{ b: 2 }, null], taken: new Date(0) };
  const copy = helper.extend({}, source);
  // The null in the list becomes an empty object, because a copied element has no old value to
  // keep.
  expect(copy).toEqual({ nested: { a: 1 }, list: [{ b: 2 }, {}], taken: new Date(0) });
  copy.nested.a = 5;
  (copy.list[0] as { b: number }).b = 5;
  expect(source).toMatchObject({ nested: { a: 1 }, list: [{ b: 2 }, null] });
});

test.each([
  ['objects are merged', { a: { x: 1, y: 1 } }, { a: { y: 2, z: 2 } }, { a: { x: 1, y: 2, z: 2 } }],
  ['an array replaces an array', { a: [1, 2, 3] }, { a: [4] }, { a: [4] }],
  ['a null does not replace a value', { a: 'kept' }, { a: null, b: null }, { a: 'kept', b: {} }],
  ['an empty text replaces a text', { a: 'old' }, { a: '' }, { a: '' }],
  ['an undefined source is skipped', { a: 1 }, undefined, { a: 1 }],
  ['a missing target is created', null, { a: 1 }, { a: 1 }],
])('extend: %s', (_rule, target, source, expected) => {
  const merged = helper.extend(target, source);
  expect(merged).toEqual(expected);
  // The target itself has to be changed and returned, not a copy. With a null target there is no
  // object to compare.
  if (target) expect(merged).toBe(target);
});

test('extend never changes the prototype of all objects, even if a manipulated reply of the server tries to', () => {
  // JSON.parse makes __proto__ an ordinary key of the object, which an object literal wouldn't do.
  // The constructor key is merged into a new object, because only the target's own keys count as
  // old values.
  helper.extend({}, JSON.parse('{"__proto__":{"admin":true},"constructor":{"prototype":{"admin":true}}}'));
  expect({}).not.toHaveProperty('admin');
});

test('mapAll returns the results in order, and rejects if one promise does', async () => {
  const slow = new Promise((resolve) => setTimeout(resolve, 5, 'slow'));
  await expect(helper.mapAll([slow, 'fast'])).resolves.toEqual(['slow', 'fast']);
  await expect(helper.mapAll()).resolves.toEqual([]);
  await expect(helper.mapAll([slow, Promise.reject(new Error('second'))])).rejects.toThrow('second');
});

test('toHtml decodes entities with and without a semicolon', () => {
  expect(helper.toHtml('&ltb&gtnew&lt;/b&gt;\nline')).toBe('<b>new</b><br>line');
});
