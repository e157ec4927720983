import { nothing } from 'lit';
import { expect, test } from 'vitest';
import { fillCodes } from '../codes.fixture';
import { blankRow, type ReferenceRow } from '../rows';
import { strings } from './strings';

interface Template {
  strings: readonly string[];
  values: unknown[];
}

const isTemplate = (value: object): value is Template => 'strings' in value;

/** Returns the HTML of a template, with its values in braces. What is in braces is text and can't act as HTML. */
function render(value: unknown): string {
  if (value === '' || value === nothing) return '';
  if (typeof value !== 'object' || value === null) return `{${value}}`;
  if (!isTemplate(value)) return [...(value as Iterable<unknown>)].map(render).join('');
  return value.strings
    .map((text, index) => text + render(value.values[index] ?? ''))
    .join('')
    .replace(/\n\s*/g, '');
}

const expectedField = (label: string, data: string) =>
  `<div><div class="label" style=>${label}</div><div class="field">${data}</div></div>`;

test.each<[unknown[], string]>([
  [['Client', '<b>Ann</b>'], expectedField('{Client:}', '{<b>Ann</b>}')],
  [['Pieces', 12], expectedField('{Pieces:}', '{12}')],
  [['Notes', 'a\nb<br />c'], expectedField('{Notes:}', '{a}<br />{b}<br />{c}')],
  [
    ['Address', strings.arrayToHtml([' 1 <High> Street', '', 'Leeds'])],
    expectedField('{Address:}', '{1 <High> Street}<br />{Leeds}'),
  ],
  [['Empty', ''], ''],
  [['Empty', strings.arrayToHtml(['', undefined])], ''],
  [['Zero', 0], ''],
  [['Blank', '', undefined, true], expectedField('{Blank:}', '')],
  [['', 'data'], expectedField('{ }', '{data}')],
])('a field is shown with its label and its data, if it has any: %j', (parameters, expected) => {
  expect(render(strings.displayField(...(parameters as Parameters<typeof strings.displayField>)))).toBe(expected);
});

test('in a list of fields, the empty ones are left out', () => {
  const fields = [
    { l: 'A', d: 'x' },
    { l: 'B', d: '' },
    { l: 'C', d: strings.listToHtml('y, z') },
  ];
  expect(render(strings.displayFields(fields))).toBe(
    expectedField('{A:}', '{x}') + expectedField('{C:}', '{y}<br />{z}'),
  );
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
])('with the setting "%s", the number %j (for saving: %s) becomes %s', (cvalue, value, forSaving, expected) => {
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'decimalseparator', cvalue })]);
  expect(strings.num(value, forSaving)).toBe(expected);
});
