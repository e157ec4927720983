import type { DynamicModalField, Fields, Form, RowValues } from '#core/toolkit/editor/field';
import type { Code } from '#database/rows';
import { lengthUnit, measureStep, preferredWeightUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import { isWarehouseCustomer, type ObjectLine, readObjectByNumber } from '../records/objectRecords';

export const sealColumns = ['cseal1', 'cseal2', 'cseal3', 'cseal4', 'cseal5', 'cseal6'] as const;

type Field = DynamicModalField;

const described = (filter: string): Field['lookup'] => ({ filter, column: 'cdesc', line: 'cdesc' });
const required = { req: true };

/** All fields before the measurements stand under one heading. */
export const groupAsDetails = (...fields: Fields<RowValues>): Field[] =>
  fields.filter((field) => !!field).map((field) => ({ ...field, group: 'Details' }));

export const referenceField = (columns: ObjectColumns): Field => ({
  text: 'Reference',
  value: columns.reference,
  disabled: true,
});

export function measurementFields(columns: ObjectColumns, group = 'Measurements'): Field[] {
  const step = measureStep();
  const sides = (['Length', 'Width', 'Height'] as const).map(
    (side): Field => ({ text: `${translate(side)} (${lengthUnit()})`, value: columns[side], convert: 'measure', step }),
  );
  // Stored with two decimals by the warehouse, and with one in a job.
  const kgsStep = columns.kgs === objectLineColumns.kgs ? '0.1' : '0.10';
  const weight =
    preferredWeightUnit() === 'Lbs'
      ? { text: 'Weight (lbs)', value: columns.lbs, step: '1' }
      : { text: 'Weight (kgs)', value: columns.kgs, step: kgsStep };
  return [...sides, weight].map((field) => ({ ...field, type: 'number', group }));
}

/** Three fields are there only for objects whose owner has given them a label. A sofa among them has no artist. */
export const artworkFields = (columns: ObjectColumns, labels: Partial<Code> = {}, isArt = true): Fields<RowValues> => [
  { text: 'Title', value: columns.title, validate: required },
  { text: 'Artist', value: columns.maker, lookup: described('Artist'), validate: { req: isArt } },
  labels.projnolabel && { text: labels.projnolabel, value: 'cprojno' },
  labels.sidemarklabel && { text: labels.sidemarklabel, value: 'csidemark' },
  labels.sourcelabel && { text: labels.sourcelabel, value: 'csource' },
  { text: 'Medium', value: columns.medium, lookup: described('Material') },
  { text: 'Client Ref', value: columns.clientRef },
  { text: 'Comments', value: columns.comments, type: 'area', height: '4em' },
];

/** Of an object as a job's line. */
export const objectLineFields = (line: ObjectLine): Field[] => [
  ...groupAsDetails(
    referenceField(objectLineColumns),
    ...artworkFields(objectLineColumns, line, line.rctype === 'Object'),
  ),
  ...measurementFields(objectLineColumns, line.rcpackshortcut ? 'Case Measurements' : 'Measurements'),
];

/** Who searched a case by hand and sealed it; the office gets these as they were where they are hidden. */
function customerFields(): Field[] {
  const fields: Field[] = [
    { text: 'Hand Search By', value: 'cspecial', lookup: { filter: 'Payemp', column: 'ccode' } },
    { text: 'Date', value: 'cdate', type: 'date' },
    ...sealColumns.map((value, place) => ({ text: translate('Seal %1', place + 1), value })),
  ];
  return fields.map((field) => ({ ...field, hidden: !isWarehouseCustomer() }));
}

export const containerFields = (columns: ObjectColumns): Field[] => [
  { text: 'Type', value: columns.maker, lookup: described('Object Container') },
  { text: 'Markings', value: columns.title, validate: required },
  ...customerFields(),
];

async function populateContainer(form: Form, columns: ObjectColumns): Promise<void> {
  const number = form.get(columns.container);
  const container = await readObjectByNumber(number);
  if (number !== form.get(columns.container)) return;
  form.set(columns.packType, container?.cpacktypelist ?? '');
  form.set('marking', container?.cdesc ?? '');
}

export const existingContainerFields = (columns: ObjectColumns): Field[] => [
  {
    text: 'Container',
    value: columns.container,
    validate: { req: true, ew: 'P' },
    lookup: {
      filter: 'Container',
      column: 'cnumber',
      line: 'cnumber',
      subline: 'cdesc',
      sort: 'cnumber',
      title: 'Container Lookup',
    },
    onChange: (form) => populateContainer(form, columns),
  },
  { text: 'Type', value: columns.packType, disabled: true },
  { text: 'Markings', value: 'marking', disabled: true },
];
