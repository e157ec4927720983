import type { DynamicModalField, Fields, Form, RowValues } from '#core/toolkit/editor/field';
import type { Code } from '#database/rows';
import { lengthStep, lengthUnit, preferredWeightUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import { isWarehouseCustomer, type ObjectLine, readObjectByNumber } from '../records/objectRecords';

export const sealColumns = ['cseal1', 'cseal2', 'cseal3', 'cseal4', 'cseal5', 'cseal6'] as const;

type Field = DynamicModalField;

/** Offers the office's codes of this type. The description of the chosen code is stored. */
const descriptionLookup = (codeType: string): Field['lookup'] => ({
  filter: codeType,
  column: 'cdesc',
  line: 'cdesc',
});
const required = { req: true };

/** Puts fields under the heading "Details". */
export const groupAsDetails = (...fields: Fields<RowValues>): Field[] =>
  fields.filter((field) => !!field).map((field) => ({ ...field, group: 'Details' }));

export const referenceField = (columns: ObjectColumns): Field => ({
  text: 'Reference',
  value: columns.reference,
  disabled: true,
});

/** The fields for size and weight. The user enters them in their own units. */
export function measurementFields(columns: ObjectColumns, group = 'Measurements'): Field[] {
  const step = lengthStep();
  const sides = (['Length', 'Width', 'Height'] as const).map(
    (side): Field => ({ text: `${translate(side)} (${lengthUnit()})`, value: columns[side], convert: 'measure', step }),
  );
  // The warehouse stores two decimals, a job stores one.
  const kgsStep = columns.kgs === objectLineColumns.kgs ? '0.1' : '0.10';
  const weight =
    preferredWeightUnit() === 'Lbs'
      ? { text: 'Weight (lbs)', value: columns.lbs, step: '1' }
      : { text: 'Weight (kgs)', value: columns.kgs, step: kgsStep };
  return [...sides, weight].map((field) => ({ ...field, type: 'number', group }));
}

/**
 * The fields for a work of art. The owner of the object can have labels for up to three fields of their own, such as a
 * project number (`labels`). The artist is required, unless the object is something else, such as a sofa (`isArt`).
 */
export const artworkFields = (columns: ObjectColumns, labels: Partial<Code> = {}, isArt = true): Fields<RowValues> => [
  { text: 'Title', value: columns.title, validate: required },
  { text: 'Artist', value: columns.maker, lookup: descriptionLookup('Artist'), validate: { req: isArt } },
  labels.projnolabel && { text: labels.projnolabel, value: 'cprojno' },
  labels.sidemarklabel && { text: labels.sidemarklabel, value: 'csidemark' },
  labels.sourcelabel && { text: labels.sourcelabel, value: 'csource' },
  { text: 'Medium', value: columns.medium, lookup: descriptionLookup('Material') },
  { text: 'Client Ref', value: columns.clientRef },
  { text: 'Comments', value: columns.comments, type: 'area', height: '4em' },
];

/** The fields for an object that is a line of a job. */
export const objectLineFields = (line: ObjectLine): Field[] => [
  ...groupAsDetails(
    referenceField(objectLineColumns),
    ...artworkFields(objectLineColumns, line, line.rctype === 'Object'),
  ),
  ...measurementFields(objectLineColumns, line.rcpackshortcut ? 'Case Measurements' : 'Measurements'),
];

/**
 * The fields for the security check of a container: who has searched it, and its seals. Only one customer uses them.
 * For all others they are hidden, so that the form sends the stored values back.
 */
function securityFields(): Field[] {
  const fields: Field[] = [
    { text: 'Hand Search By', value: 'cspecial', lookup: { filter: 'Payemp', column: 'ccode' } },
    { text: 'Date', value: 'cdate', type: 'date' },
    ...sealColumns.map((value, index) => ({ text: translate('Seal %1', index + 1), value })),
  ];
  return fields.map((field) => ({ ...field, hidden: !isWarehouseCustomer() }));
}

/** The fields for a new container. */
export const containerFields = (columns: ObjectColumns): Field[] => [
  { text: 'Type', value: columns.maker, lookup: descriptionLookup('Object Container') },
  { text: 'Markings', value: columns.title, validate: required },
  ...securityFields(),
];

/** Fills in type and markings of the container that the user has selected. */
async function populateContainer(form: Form, columns: ObjectColumns): Promise<void> {
  const number = form.get(columns.container);
  const container = await readObjectByNumber(number);
  // The user may have selected another container in the meantime.
  if (number !== form.get(columns.container)) return;
  form.set(columns.packType, container?.cpacktypelist ?? '');
  form.set('marking', container?.cdesc ?? '');
}

/** The fields for packing into an existing container. The numbers of containers end with "P". */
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
