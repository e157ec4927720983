/*
 * Checks which source and unit the calculated figures of an object come from. The first table
 * varies the object: packed in a container, or a job's line with or without its warehouse record.
 * The second varies the weight settings of the user and the company. Each case fills the settings
 * before it calculates, because the result depends on them.
 */
import { expect, test } from 'vitest';
import { calculateMeasurements, type ShownObject } from './objectMeasurements';
import { fillSettings } from './settings.fixture';

/**
 * These sides make 64,800 cubic centimetres, or 0.0648 cubic metres, expected as "0.06" below. The
 * expected "2.12" cubic feet follow from the rounded 0.06; 0.0648 would give 2.29.
 */
const painting = { cdepth: '6', cwidth: '120', cheight: '90', ckgs: '9' };
const crate = { ccode: '9', cdepth: '20', cwidth: '140', cheight: '110', ckgs: '22' };
/**
 * A container is the `code` itself, whereas the line below has its warehouse object in
 * `code.record`.
 */
const packedPainting = { ...painting, cpackapply: '3P', code: crate };
/**
 * Depth and weight differ from the painting's 6 and 9, so the result reveals its source. Width and
 * height are missing here, and must come from the painting's columns.
 */
const line = { ...painting, rcdepth: '7', rckgs: '10', code: { record: { ccode: '1' } } };

test.each<[string, string, ShownObject, object]>([
  [
    'a packed object',
    'Yes',
    packedPainting,
    { size: ['6', '120', '90'], kgs: '9', casing: ['20', '140', '110'], containerText: '3P 20x140x110cm / 22Kgs' },
  ],
  ['a packed object without extra details', 'No', packedPainting, { casing: undefined, containerText: '3P' }],
  [
    'a line with a pack method',
    'No',
    { rcpackshortcut: 'BOX', rccube: '0.5', cmeters: '0.06' },
    { containerText: '', cubicMetres: '0.5' },
  ],
  ['a line on the screen', 'No', { ...line, source: 'jobObjects' }, { size: ['7', '120', '90'], kgs: '10' }],
  [
    'a line in which the server has stored zeros',
    'No',
    { ...line, rcwidth: '0.00', rcheight: '0.00', rckgs: '0.00', source: 'jobObjects' },
    { size: ['7', '120', '90'], kgs: '9' },
  ],
  ['a line in a report', 'No', line, { size: ['6', '120', '90'], kgs: '9', cubicMetres: '0.06', cubicFeet: '2.12' }],
  [
    'a line whose object is not on this device',
    'No',
    { rcdepth: '7', rckgs: '10' },
    { size: ['7', '0', '0'], kgs: '10' },
  ],
])('size, weight, volume and packing of %s', (_, ExtraObjectInfoSettings, object, expected) => {
  fillSettings({ ExtraObjectInfoSettings });
  // Compares only the properties that a case names, so the others may have any value.
  expect(calculateMeasurements(object)).toMatchObject(expected);
});

/**
 * The total is twice the single weight, to show which one is used: only "Disabled" with "K"
 * expects 140. In pounds, 70 kg are 154.32.
 */
const bronze = { rccube: '0.35', rckgs: '70', rckgstotal: '140' };

test.each<[string, string, ShownObject, string]>([
  ['', '', bronze, '70kgs'],
  ['', 'K', { rccube: '0.35', rclbs: '154.32' }, '70.00kgs'],
  ['', 'L', bronze, '154.32lbs'],
  ['', 'L', packedPainting, '22kgs'],
  ['', '', { rccube: '0.35', ckgs: '69' }, '69kgs'],
  ['Disabled', '', bronze, '70kgs'],
  ['Disabled', 'K', bronze, '140kgs'],
])(
  'a weight has the unit of the user ("%s"), or else that of the company ("%s")',
  (PreferredWeightDisplay, DisplayWeights, object, expected) => {
    fillSettings({ PreferredWeightDisplay }, { DisplayWeights });
    const { weight, weightUnit } = calculateMeasurements(object);
    expect(weight + weightUnit).toBe(expected);
  },
);
