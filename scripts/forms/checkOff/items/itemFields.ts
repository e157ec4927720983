import type { DynamicModalField, Fields } from '#core/toolkit/editor/dynamicModal';
import type { Code, Remcost } from '#database/rows';
import { getSetting, isYes } from '#session/codes';
import { translate } from '#session/language/translation';
import type { ObjectLine } from './objects';

type Field = DynamicModalField<ObjectLine>;

const inUnit = (text: string, unit: string): string => (unit ? `${translate(text)} (${unit})` : text);

const length = (text: string, value: Field['value']): Field => ({
  text: inUnit(text, getSetting('PreferredMeasure').value),
  value,
  type: 'number',
  convert: 'measure',
  step: isYes('AllowDecimalsMeasurements') ? '0.01' : '1',
});

const weight = (): Field =>
  getSetting('PreferredWeightDisplay').value === 'Lbs'
    ? { text: inUnit('Weight', 'lbs'), value: 'rclbs', type: 'number', step: '1' }
    : { text: inUnit('Weight', 'kgs'), value: 'rckgs', type: 'number', step: '0.1' };

/** The owner of an object may have names of his own for three further fields. */
export const objectFields = (
  line: Remcost,
  { projnolabel, sidemarklabel, sourcelabel }: Partial<Code>,
): Fields<ObjectLine> => [
  { text: 'Reference', value: 'rcbarcode', group: 'Details', disabled: true },
  { text: 'Title', value: 'rcdesc', validate: { req: true } },
  {
    text: 'Artist',
    value: 'rcitemmake',
    lookup: { filter: 'Artist', column: 'cdesc' },
    // A sofa has none.
    validate: { req: line.rctype === 'Object' },
  },
  projnolabel ? { text: projnolabel, value: 'cprojno' } : false,
  sidemarklabel ? { text: sidemarklabel, value: 'csidemark' } : false,
  sourcelabel ? { text: sourcelabel, value: 'csource' } : false,
  { text: 'Medium', value: 'rcitemfinish', lookup: { filter: 'Material', column: 'cdesc' } },
  { text: 'Client Ref', value: 'rcclientref' },
  { text: 'Comments', value: 'rcitemcomment', type: 'area', height: '4em' },
  { ...length('Length', 'rcdepth'), group: line.rcpackshortcut ? 'Case Measurements' : 'Measurements' },
  length('Width', 'rcwidth'),
  length('Height', 'rcheight'),
  weight(),
];

export const unknownFields: Fields<Remcost> = [
  { text: 'Description', value: 'rcdesc', group: 'Details', disabled: true },
  { text: 'Number', value: 'rcno', disabled: true },
  { text: 'Barcode', value: 'rcbarcode', groupClass: 'hideable detailsHide' },
  { text: 'Comments', value: 'rcitemcomment', group: 'Other' },
];
