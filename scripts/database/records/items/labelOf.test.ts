/*
 * Checks `labelsOf` on four lines: the two that share number and destination get barcodes, while
 * the one numbered 1 for Office keeps its number.
 */
import { expect, test } from 'vitest';
import { labelsOf } from './labelOf';

test('of two packers who have both begun with 1, each piece is told by its barcode', () => {
  const piece = (rcno: string, rcbarcode: string, rcto = 'Store') => ({ rctype: 'Furniture', rcno, rcbarcode, rcto });
  const lines = [piece('1', '8800101'), piece('1', '9900050'), piece('2', '8800102'), piece('1', '8800103', 'Office')];
  expect(lines.map(labelsOf(lines))).toEqual(['8800101', '9900050', '2', '1']);
});
