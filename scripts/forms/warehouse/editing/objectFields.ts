import type { DynamicModalField, Fields, Form, RowValues } from '#core/toolkit/editor/field';
import type { ReferenceData } from '#database/rows';
import { lengthStep, lengthUnit, preferredWeightUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import { hasSealsAndPallets, type ObjectLine, readObjectByNumber } from '../records/objectRecords';

export const sealColumns = ['cseal1', 'cseal2', 'cseal3', 'cseal4', 'cseal5', 'cseal6'] as const;

type Field = DynamicModalField;

/** Offers the reference data of this type, such as "Artist", in a list. The description of the chosen row is stored. */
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

/**
 * Returns the form fields for the size and weight of a work of art, in the units that the user prefers. `columns` says
 * in which columns the values are stored, because the warehouse and a job have different ones.
 */
export function measurementFields(columns: ObjectColumns, group = 'Measurements'): Field[] {
  const step = lengthStep();
  const sizeFields = (['Length', 'Width', 'Height'] as const).map(
    (side): Field => ({ text: `${translate(side)} (${lengthUnit()})`, value: columns[side], convert: 'measure', step }),
  );
  const isItemOfJob = columns.kgs === objectLineColumns.kgs;
  // The step also sets the number of decimals: one for a job, two for the warehouse.
  const kgsStep = isItemOfJob ? '0.1' : '0.10';
  const weightField =
    preferredWeightUnit() === 'Lbs'
      ? { text: 'Weight (lbs)', value: columns.lbs, step: '1' }
      : { text: 'Weight (kgs)', value: columns.kgs, step: kgsStep };
  return [...sizeFields, weightField].map((field) => ({ ...field, type: 'number', group }));
}

/**
 * Returns the form fields for a work of art. `columns` says in which columns the values are stored. The owner of the
 * work can have up to three more fields, such as a project number. `labels` contains their labels (`projnolabel` …).
 * The artist is required, unless the object isn't a work of art (`isArt`).
 */
export const artworkFields = (
  columns: ObjectColumns,
  labels: Partial<ReferenceData> = {},
  isArt = true,
): Fields<RowValues> => [
  { text: 'Title', value: columns.title, validate: required },
  { text: 'Artist', value: columns.maker, lookup: descriptionLookup('Artist'), validate: { req: isArt } },
  labels.projnolabel && { text: labels.projnolabel, value: 'cprojno' },
  labels.sidemarklabel && { text: labels.sidemarklabel, value: 'csidemark' },
  labels.sourcelabel && { text: labels.sourcelabel, value: 'csource' },
  { text: 'Medium', value: columns.medium, lookup: descriptionLookup('Material') },
  { text: 'Client Ref', value: columns.clientRef },
  { text: 'Comments', value: columns.comments, type: 'area', height: '4em' },
];

/** Returns the form fields for an object that is an item of a job. */
export const objectLineFields = (line: ObjectLine): Field[] => [
  ...groupAsDetails(
    referenceField(objectLineColumns),
    ...artworkFields(objectLineColumns, line, line.rctype === 'Object'),
  ),
  ...measurementFields(objectLineColumns, line.rcpackshortcut ? 'Case Measurements' : 'Measurements'),
];

/**
 * Returns the form fields for the security check of a container: who has searched it and when, and its seals. Only one
 * company uses them. For all others they are hidden, but not left out, because the form has to send the stored values
 * back to the server.
 */
function securityFields(): Field[] {
  const fields: Field[] = [
    // "Payemp" offers the employees.
    { text: 'Hand Search By', value: 'cspecial', lookup: { filter: 'Payemp', column: 'ccode' } },
    { text: 'Date', value: 'cdate', type: 'date' },
    ...sealColumns.map((value, index) => ({ text: translate('Seal %1', index + 1), value })),
  ];
  return fields.map((field) => ({ ...field, hidden: !hasSealsAndPallets() }));
}

/** Returns the form fields for a container, such as a crate in which works of art are packed. */
export const containerFields = (columns: ObjectColumns): Field[] => [
  { text: 'Type', value: columns.maker, lookup: descriptionLookup('Object Container') },
  { text: 'Markings', value: columns.title, validate: required },
  ...securityFields(),
];

/** Fills in the type (`cpacktypelist`) and the markings (`cdesc`) of the container that the user has selected. */
async function populateContainer(form: Form, columns: ObjectColumns): Promise<void> {
  const number = form.get(columns.container);
  const container = await readObjectByNumber(number);
  // The user may have selected another container in the meantime.
  if (number !== form.get(columns.container)) return;
  form.set(columns.packType, container?.cpacktypelist ?? '');
  form.set('marking', container?.cdesc ?? '');
}

/**
 * Returns the form fields with which the user packs works of art into an existing container. They select or scan its
 * number, and its type and markings are filled in.
 */
export const existingContainerFields = (columns: ObjectColumns): Field[] => [
  {
    text: 'Container',
    value: columns.container,
    // The field is required (`req`). The entered number must end with "P" (`ew`), as all numbers of containers do.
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
