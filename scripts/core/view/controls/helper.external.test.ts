import { expect, test } from 'vitest';
import { helper } from './helper';

test('what extend takes over is a copy', () => {
  const source = { nested: { a: 1 }, list: [{ b: 2 }, null], taken: new Date(0) };
  const copy = helper.extend({}, source);
  expect(copy).toEqual({ nested: { a: 1 }, list: [{ b: 2 }, {}], taken: new Date(0) });
  copy.nested.a = 5;
  (copy.list[0] as { b: number }).b = 5;
  expect(source).toMatchObject({ nested: { a: 1 }, list: [{ b: 2 }, null] });
});

test.each([
  ['records merge', { a: { x: 1, y: 1 } }, { a: { y: 2, z: 2 } }, { a: { x: 1, y: 2, z: 2 } }],
  ['lists replace', { a: [1, 2, 3] }, { a: [4] }, { a: [4] }],
  ['a null overwrites nothing', { a: 'kept' }, { a: null, b: null }, { a: 'kept', b: {} }],
  ['an empty text overwrites', { a: 'old' }, { a: '' }, { a: '' }],
  ['an absent source is skipped', { a: 1 }, undefined, { a: 1 }],
  ['a missing target is made', null, { a: 1 }, { a: 1 }],
])('extend: %s', (_rule, target, source, expected) => {
  const merged = helper.extend(target, source);
  expect(merged).toEqual(expected);
  if (target) expect(merged).toBe(target);
});

test('a reply cannot reach into other objects', () => {
  helper.extend({}, JSON.parse('{"__proto__":{"admin":true},"constructor":{"prototype":{"admin":true}}}'));
  expect({}).not.toHaveProperty('admin');
});

test('mapAll keeps the order and passes the first failure on', async () => {
  const slow = new Promise((resolve) => setTimeout(resolve, 5, 'slow'));
  await expect(helper.mapAll([slow, 'fast'])).resolves.toEqual(['slow', 'fast']);
  await expect(helper.mapAll()).resolves.toEqual([]);
  await expect(helper.mapAll([slow, Promise.reject(new Error('second'))])).rejects.toThrow('second');
});

test('toHtml takes entities with and without their semicolon', () => {
  expect(helper.toHtml('&ltb&gtnew&lt;/b&gt;\nline')).toBe('<b>new</b><br>line');
});
