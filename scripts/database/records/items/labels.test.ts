/*
 * Checks how labels are told apart, how a scanned label is split into job number, code and item
 * number, and how unmatched codes are gathered in a debrief text that each call extends.
 */
import { expect, test } from 'vitest';
import { addUnmatchedScan, unmatchedScansOfDay } from '#records/diary/unmatchedScans';
import { createLabelLookup, itemNumberInLabel, scanWithoutJobNumber } from './labels';

test('items with the same number are told apart by their barcodes, because two packers may both start with 1', () => {
  const item = (rcno: string, rcbarcode: string, rcto = 'Store') => ({ rctype: 'Furniture', rcno, rcbarcode, rcto });
  const items = [item('1', '8800101'), item('1', '9900050'), item('2', '8800102'), item('1', '8800103', 'Office')];
  expect(items.map(createLabelLookup(items))).toEqual(['8800101', '9900050', '2', '1']);
});

// The job is 815 unless a row names another. "816-7" belongs to another job, so there is no code,
// and the empty text that replaces it yields no number. "r10" fits job "R10" because capitals
// don't count.
test.each([
  ['815-007', '007', '7'],
  ['`12B', '12B', '12'],
  ['000', '000', '0'],
  ['ABC', 'ABC', undefined],
  ['815-', '', undefined],
  ['816-7', undefined, undefined],
  ['r10-007', '007', '7', 'R10'],
])('the code and the item number of the label %s', (label, code, number, job = '815') => {
  expect(scanWithoutJobNumber(label, job)).toBe(code);
  expect(itemNumberInLabel(code ?? '')).toBe(number);
});

test('the debrief lists each unmatched code once a day, even if the code is part of another one', () => {
  const day = '2024-03-07';
  const debrief = ['1234', '23', '1234'].reduce((text, code) => addUnmatchedScan(text, day, code), `Late on ${day}`);
  expect(debrief).toBe(`Late on ${day}. Erroneous Scans: Date: ${day} : 1234, 23, `);
  expect(unmatchedScansOfDay(debrief, day)).toBe(`Date: ${day} : 1234, 23`);
  // Code 23 is added again on the next day, so repeats are left out per day only.
  expect(unmatchedScansOfDay(addUnmatchedScan(debrief, '2024-03-08', '23'), '2024-03-08')).toBe(
    'Date: 2024-03-08 : 23',
  );
});
