/*
 * Checks the helpers that join, split and clean short texts. Most of them build on one rule:
 * entries are trimmed and empty ones vanish, so no separator is left without text beside it.
 */
import { expect, test } from 'vitest';
import { plainStrings, replaceAll } from './strings';

// The number 0 and `false` are dropped like empty texts, because the check is for truthiness. The
// 5 is kept and becomes text.
test('the entries of a joined list are trimmed, and empty ones are left out', () => {
  expect(plainStrings.arrayToString(', ', [' a ', '', undefined, 0, false, '  ', 'b', 5])).toBe('a, b, 5');
});

test.each<[[string, string?, string?], string]>([
  [[' - ', 'a, b,,c '], 'a - b - c'],
  [['/', 'a b|c', '|'], 'a b/c'],
  [['-', '   '], ''],
  [['-', undefined], ''],
])('a separated text gets another separator: listToString(%j) returns "%s"', (parameters, expected) => {
  expect(plainStrings.listToString(...parameters)).toBe(expected);
});

// The text is split at "\n" only, so the "\r" before "LS1" is removed by trimming. A line break
// followed by a tag leaves an empty part, which doesn't add a second comma.
test.each([
  ['1 High Street\n  \nLeeds\r\nLS1', '1 High Street, Leeds, LS1'],
  ['1 High Street<br />Leeds', '1 High Street, Leeds'],
  ['1 High Street\n<br />Leeds', '1 High Street, Leeds'],
  ['', ''],
  [5, ''],
])('lines are joined with commas: makeSingleLine(%j) returns "%s"', (text, expected) => {
  expect(plainStrings.makeSingleLine(text)).toBe(expected);
});

test('filterString only removes control characters', () => {
  expect(plainStrings.filterString('a\u0000\u0008\t\n\u000b\u000c\r\u000e\u001f \u007fé')).toBe('a\t\n\r \u007fé');
  expect(plainStrings.filterString(5)).toBe(5);
});

// "aaa" is searched from the left without overlaps, so one "aa" is replaced and the last "a"
// stays. The third row would give "price $1" if "$&" were interpreted.
test.each([
  [replaceAll, 'aaa', 'aa', 'b', 'ba'],
  [replaceAll, 'a.b.c', '.', '', 'abc'],
  [replaceAll, 'price', 'price', '$& $1', '$& $1'],
])('%o("%s", "%s", "%s") returns "%s"', (operation, text, search, replacement, expected) => {
  expect(operation(text, search, replacement)).toBe(expected);
});
