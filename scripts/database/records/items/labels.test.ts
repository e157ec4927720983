import { expect, test } from 'vitest';
import { addScan, scansOfDay } from '#records/diary/unmatchedScans';
import { codeOfScan, createLabelLookup, itemNumberInCode } from './labels';

test('of two packers who have both begun with 1, each piece is told by its barcode', () => {
  const piece = (rcno: string, rcbarcode: string, rcto = 'Store') => ({ rctype: 'Furniture', rcno, rcbarcode, rcto });
  const lines = [piece('1', '8800101'), piece('1', '9900050'), piece('2', '8800102'), piece('1', '8800103', 'Office')];
  expect(lines.map(createLabelLookup(lines))).toEqual(['8800101', '9900050', '2', '1']);
});

test.each([
  ['815-007', '007', '7'],
  ['`12B', '12B', '12'],
  ['000', '000', '0'],
  ['ABC', 'ABC', undefined],
  ['815-', '', undefined],
  ['816-7', undefined, undefined],
  ['r10-007', '007', '7', 'R10'],
])('the label %s on job 815, or its own', (label, code, number, job = '815') => {
  expect(codeOfScan(label, job)).toBe(code);
  expect(itemNumberInCode(code ?? '')).toBe(number);
});

test('each unmatched code stands once a day in the debrief, also when it is part of another', () => {
  const day = '2024-03-07';
  const debrief = ['1234', '23', '1234'].reduce((text, code) => addScan(text, day, code), `Late on ${day}`);
  expect(debrief).toBe(`Late on ${day}. Erroneous Scans: Date: ${day} : 1234, 23, `);
  expect(scansOfDay(debrief, day)).toBe(`Date: ${day} : 1234, 23`);
  expect(scansOfDay(addScan(debrief, '2024-03-08', '23'), '2024-03-08')).toBe('Date: 2024-03-08 : 23');
});
