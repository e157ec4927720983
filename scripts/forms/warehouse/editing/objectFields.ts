/*
 * Builds the descriptions of the fields with which objects and containers are edited. `columns`
 * tells under which names a record keeps its values, so the same builders work for the items of a
 * job and for records with other column names. Fields that depend on a label may be missing from a
 * list, and `groupAsDetails` removes the gaps they leave. Choosing an existing container is the
 * one case that also reads a record, to fill in the two fields below it.
 */
import type { DynamicModalField, Fields, Form, RowValues } from '#core/toolkit/editor/field';
import type { ReferenceData } from '#database/rows';
import { lengthStep, lengthUnit, preferredWeightUnit } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { type ObjectColumns, objectLineColumns } from '../records/objectColumns';
import { hasSealsAndPallets, type ObjectLine, readObjectByNumber } from '../records/objectRecords';

/**
 * The position sets the number in the label: the first column becomes "Seal 1".
 */
export const sealColumns = ['cseal1', 'cseal2', 'cseal3', 'cseal4', 'cseal5', 'cseal6'] as const;

type Field = DynamicModalField;

const descriptionLookup = (codeType: string): Field['lookup'] => ({
  filter: codeType,
  column: 'cdesc',
  line: 'cdesc',
});
const required = { req: true };

/**
 * Drops the empty entries that optional fields leave behind. The group is set last, so it replaces
 * a group that a field already has.
 */
export const groupAsDetails = (...fields: Fields<RowValues>): Field[] =>
  fields.filter((field) => !!field).map((field) => ({ ...field, group: 'Details' }));

export const referenceField = (columns: ObjectColumns): Field => ({
  text: 'Reference',
  value: columns.reference,
  disabled: true,
});

export function measurementFields(columns: ObjectColumns, group = 'Measurements'): Field[] {
  const step = lengthStep();
  const sizeFields = (['Length', 'Width', 'Height'] as const).map(
    (side): Field => ({ text: `${translate(side)} (${lengthUnit()})`, value: columns[side], convert: 'measure', step }),
  );
  // The name of the weight column reveals which set of columns was passed, so this works only as
  // long as the other sets use a different name.
  const isItemOfJob = columns.kgs === objectLineColumns.kgs;
  // The step also sets the decimals: one for a job, two for the warehouse.
  const kgsStep = isItemOfJob ? '0.1' : '0.10';
  // Only the column of the preferred unit gets a field. The steps are texts, because the number
  // 0.10 would lose its last zero and with it the second decimal.
  const weightField =
    preferredWeightUnit() === 'Lbs'
      ? { text: 'Weight (lbs)', value: columns.lbs, step: '1' }
      : { text: 'Weight (kgs)', value: columns.kgs, step: kgsStep };
  return [...sizeFields, weightField].map((field) => ({ ...field, type: 'number', group }));
}

/**
 * `labels` holds the captions of three optional fields, and a field without a caption is left out.
 * These three have fixed column names, unlike the others, which follow `columns`. `isArt` decides
 * only whether the artist is required.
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

/**
 * The line itself supplies the captions of the optional fields. The artist is required only for
 * the type "Object", and a line with `rcpackshortcut` gets the heading for a case.
 */
export const objectLineFields = (line: ObjectLine): Field[] => [
  ...groupAsDetails(
    referenceField(objectLineColumns),
    ...artworkFields(objectLineColumns, line, line.rctype === 'Object'),
  ),
  ...measurementFields(objectLineColumns, line.rcpackshortcut ? 'Case Measurements' : 'Measurements'),
];

/** Most companies don't use these fields, but the form has to send the stored values back to the server. */
function securityFields(): Field[] {
  const fields: Field[] = [
    // "Payemp" offers the employees.
    { text: 'Hand Search By', value: 'cspecial', lookup: { filter: 'Payemp', column: 'ccode' } },
    { text: 'Date', value: 'cdate', type: 'date' },
    ...sealColumns.map((value, index) => ({ text: translate('Seal %1', index + 1), value })),
  ];
  // The fields are hidden rather than left out, so that their values remain part of the form.
  return fields.map((field) => ({ ...field, hidden: !hasSealsAndPallets() }));
}

/**
 * A container uses the columns that hold the artist and the title of an artwork: `maker` for its
 * type and `title` for its markings.
 */
export const containerFields = (columns: ObjectColumns): Field[] => [
  { text: 'Type', value: columns.maker, lookup: descriptionLookup('Object Container') },
  { text: 'Markings', value: columns.title, validate: required },
  ...securityFields(),
];

async function populateContainer(form: Form, columns: ObjectColumns): Promise<void> {
  // Remembers the number before the wait, so that it can be compared with the selection
  // afterwards.
  const number = form.get(columns.container);
  const container = await readObjectByNumber(number);
  // The user may have selected another container in the meantime.
  if (number !== form.get(columns.container)) return;
  // If no container is found, both fields are emptied. Otherwise they would still describe the one
  // selected before.
  form.set(columns.packType, container?.cpacktypelist ?? '');
  form.set('marking', container?.cdesc ?? '');
}

/**
 * The type and the markings can't be edited, and are filled in when the number changes. "marking"
 * is a fixed name, not one from `columns`, and must match the name in `populateContainer`.
 */
export const existingContainerFields = (columns: ObjectColumns): Field[] => [
  {
    text: 'Container',
    value: columns.container,
    // All numbers of containers end with "P".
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
