import { nothing } from 'lit';
import { expect, test } from 'vitest';
import { fillCodes } from '../codes.fixture';
import { blankRow, type CodeRow } from '../rows';
import { strings } from './strings';

interface Template {
  strings: readonly string[];
  values: unknown[];
}

const isTemplate = (value: object): value is Template => 'strings' in value;

/** What a template draws, with its values in braces: nothing in braces can become markup. */
function drawn(value: unknown): string {
  if (value === '' || value === nothing) return '';
  if (typeof value !== 'object' || value === null) return `{${value}}`;
  if (!isTemplate(value)) return [...(value as Iterable<unknown>)].map(drawn).join('');
  return value.strings
    .map((text, place) => text + drawn(value.values[place] ?? ''))
    .join('')
    .replace(/\n\s*/g, '');
}

const field = (label: string, data: string) =>
  `<div><div class="label" style=>${label}</div><div class="field">${data}</div></div>`;

test.each<[unknown[], string]>([
  [['Client', '<b>Ann</b>'], field('{Client:}', '{<b>Ann</b>}')],
  [['Pieces', 12], field('{Pieces:}', '{12}')],
  [['Notes', 'a\nb<br />c'], field('{Notes:}', '{a}<br />{b}<br />{c}')],
  [
    ['Address', strings.arrayToHtml([' 1 <High> Street', '', 'Leeds'])],
    field('{Address:}', '{1 <High> Street}<br />{Leeds}'),
  ],
  [['Empty', ''], ''],
  [['Empty', strings.arrayToHtml(['', undefined])], ''],
  [['Zero', 0], ''],
  [['Blank', '', undefined, true], field('{Blank:}', '')],
  [['', 'data'], field('{ }', '{data}')],
])('displayField(%j)', (parameters, expected) => {
  expect(drawn(strings.displayField(...(parameters as Parameters<typeof strings.displayField>)))).toBe(expected);
});

test('a list of fields leaves out the empty ones', () => {
  const fields = [
    { l: 'A', d: 'x' },
    { l: 'B', d: '' },
    { l: 'C', d: strings.listToHtml('y, z') },
  ];
  expect(drawn(strings.displayFields(fields))).toBe(field('{A:}', '{x}') + field('{C:}', '{y}<br />{z}'));
  expect(strings.displayFields(undefined)).toBe('');
});

test.each([
  ['comma', '1.50', false, '1,50'],
  ['COMMA', 1234.5, false, '1234,5'],
  ['', '1.50', false, '1.50'],
  ['COMMA', '1,50', true, '1.50'],
  ['', '1,000,50', true, '1.000,50'],
  ['COMMA', 0, false, '0'],
  ['COMMA', undefined, true, '0'],
])('with separator "%s", num(%j, %s) is %s', (cvalue, value, forSaving, expected) => {
  fillCodes([blankRow<CodeRow>({ ctype: 'Setting', ccode: 'decimalseparator', cvalue })]);
  expect(strings.num(value, forSaving)).toBe(expected);
});
