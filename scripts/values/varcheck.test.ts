import { afterEach, expect, test, vi } from 'vitest';
import { varcheck } from './varcheck';

afterEach(() => vi.restoreAllMocks());

const nothing = undefined;

test.each([
  [nothing, false],
  [null, false],
  ['', false],
  [0, true],
  [false, true],
  [' ', true],
  [[], true],
  [{}, true],
])('isValid(%j) returns %s', (value, expected) => {
  expect(varcheck.isValid(value)).toBe(expected);
});

test.each<[unknown, boolean, number]>([
  [nothing, false, 0],
  ['', false, 0],
  [' ', true, 0],
  ['007', true, 7],
  [' \t12\u00a0', true, 12],
  ['-.5', true, -0.5],
  ['5.', true, 5],
  ['1e3', true, 1000],
  ['0x10', true, 0],
  ['-0x10', false, 0],
  ['1,5', false, 0],
  ['12abc', false, 0],
  ['12.5kg', false, 0],
  ['1e', false, 0],
  ['-', false, 0],
  ['Infinity', false, 0],
  [Number.NaN, false, 0],
  [Number.POSITIVE_INFINITY, false, 0],
  [true, true, 0],
  [[], true, 0],
  [[1, 2], false, 0],
  [{}, false, 0],
])('isNum(%j) returns %s, and the number is %d', (value, isNumeric, number) => {
  expect([varcheck.isNum(value), varcheck.getValidParseFloatValue(value)]).toEqual([isNumeric, number]);
});

test('getType returns a name of its own for lists, objects, texts and numbers', () => {
  const types = [[], {}, '', Number.NaN, nothing, null, false, () => 0, new Date()].map(varcheck.getType);
  expect(types.slice(0, 4)).toEqual(['array', 'object', 'string', 'number']);
  expect(types.slice(4).filter((type) => types.indexOf(type) < 4)).toEqual([]);
});

test.each([
  ['{}', {}],
  ['[]', []],
  ['{"a":"x\u0000\u001b\u001fy"}', { a: 'xy' }],
  ['{"a":"x\ty"}', false],
  ['5', false],
  ['true', false],
  ['"{}"', false],
  ['null', false],
  ['<html>', false],
  ['', false],
  [nothing, false],
])('isJSON(%j) returns %j', (text, expected) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(varcheck.isJSON(text)).toEqual(expected);
});

test('visible replaces missing values, match ignores capitals, and e-mail addresses need "@" and a dot', () => {
  expect([varcheck.visible(0), varcheck.visible(false), varcheck.visible(null)]).toEqual([0, false, '']);
  expect([varcheck.match('Yes', 'YES'), varcheck.match('', ''), varcheck.match('a', nothing)]).toEqual([
    true,
    false,
    false,
  ]);
  expect(['.@', 'a@b', 'a.b', ''].map(varcheck.isValidEmail)).toEqual([true, false, false, false]);
});
