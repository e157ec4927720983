import { expect, test } from 'vitest';
import { replaceAll, replaceAllAscii, replaceAllLoop } from './replace';
import { strings } from './strings';

test('a joined list stays behind trimmed and without its empty entries', () => {
  const list = [' a ', '', undefined, 0, false, '  ', 'b', 5];
  expect(strings.arrayToString(', ', list)).toBe('a, b, 5');
  expect(list).toEqual(['a', 'b', '5']);
});

test.each<[[string, string?, string?], string]>([
  [[' - ', 'a, b,,c '], 'a - b - c'],
  [['/', 'a b|c', '|'], 'a b/c'],
  [['-', '   '], ''],
  [['-', undefined], ''],
])('listToString(%j) is "%s"', (parameters, expected) => {
  expect(strings.listToString(...parameters)).toBe(expected);
});

test.each([
  ['1 High Street\n  \nLeeds\r\nLS1', '1 High Street, Leeds, LS1'],
  ['1 High Street<br />Leeds', '1 High Street, Leeds'],
  ['1 High Street\n<br />Leeds', '1 High Street, Leeds'],
  ['', ''],
  [5, ''],
])('makeSingleLine(%j) is "%s"', (text, expected) => {
  expect(strings.makeSingleLine(text)).toBe(expected);
});

test('filterString drops control characters only', () => {
  expect(strings.filterString('a\u0000\u0008\t\n\u000b\u000c\r\u000e\u001f \u007fé')).toBe('a\t\n\r \u007fé');
  expect(strings.filterString(5)).toBe(5);
});

test('unique items', () => {
  const rows = [{ id: 'a' }, { id: '' }, { id: 'b' }, { id: 'a' }, { id: 'c' }];
  expect(strings.getUniqueItems('id', rows)).toEqual(new Set(['a', 'b', 'c']));
  expect(strings.matchUniqueItems('id', new Set(['a']), rows)).toBe(rows);
  expect(rows).toEqual([{ id: 'b' }, { id: 'c' }]);
  expect(strings.matchUniqueItems('id', undefined, rows)).toHaveLength(2);
});

test.each([
  [replaceAll, 'aaa', 'aa', 'b', 'ba'],
  [replaceAll, 'a.b.c', '.', '', 'abc'],
  [replaceAll, 'price', 'price', '$& $1', '$& $1'],
  [replaceAllAscii, 'a.b.c', '.', '', 'a.b.c'],
  [replaceAllAscii, 'a.b.c', '.', '-', 'a-b-c'],
  [replaceAllLoop, 'a::b', ':', '-', 'a--b'],
  [replaceAllLoop, 'xax', 'x', 'xy', 'xyax'],
])('%o("%s", "%s", "%s") is "%s"', (operation, text, search, replacement, expected) => {
  expect(operation(text, search, replacement)).toBe(expected);
});

test('a replacement that holds the search text comes to an end', () => {
  expect(replaceAllLoop('a/b', '/', ' / ')).toContain(' / ');
});
