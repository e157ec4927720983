import '#styles/work/objectPanel.css';
import { html, nothing } from 'lit';
import { picture } from '#core/media/stored/picture';
import { icon } from '#core/view/controls/icons';
import { calculateMeasurements, type ShownObject } from '#forms/warehouse/records/objectMeasurements';
import { type MoveState, shouldShowExtraInfo } from '#forms/warehouse/records/objectRecords';
import { checkNoteHeadings, columnsOfCheck } from '#records/items/checks/checkColumns';
import { notesOfCrew } from '#records/items/checks/checkOff';
import { dates } from '#session/formats/dates';
import { lengthUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { combineNotes } from '#values/text/notes';
import { joinWithDashes } from '#values/text/strings';

export type { ShownObject };

type LabelledValue = readonly [label: string, value: string | undefined];
type Measurements = ReturnType<typeof calculateMeasurements>;

/** The office's style sheet for reports uses the classes `label` and `field`. */
const labelledValue = ([label, value]: LabelledValue) =>
  html`<div><dt class="label">${translate(label)}:</dt><dd class="field">${value}</dd></div>`;

const valueList = (values: readonly LabelledValue[], className = '') =>
  values.length ? html`<dl class="objectFacts ${className}">${values.map(labelledValue)}</dl>` : nothing;

const nonEmptyValueList = (values: readonly LabelledValue[], className = '') =>
  valueList(
    values.filter(([label, value]) => label && value),
    className,
  );

const lastUse = ({ clastusedref: jobNumber, clastuseddateISO: date }: ShownObject): LabelledValue[] => [
  ['Last Used On', jobNumber],
  ['Last Used Date', date && dates.display(date)],
];

/**
 * The columns of the job's item begin with "rc". If one is empty, or if the object was opened in the warehouse, the
 * value comes from the warehouse.
 */
function mainValueList(object: ShownObject, containerNumbers: string) {
  const kind = object.rcclientnumber || object.cextra;
  const title = object.rcdesc || object.cdesc;
  const maker = object.rcitemmake || object.cpacktypelist;
  const packType = object.rcpacktype || object.cpacktype;
  const typeAndNumber: LabelledValue[] = [
    ['Type', translate(kind ?? '')],
    ['Reference', object.rcbarcode || object.cnumber],
  ];
  const isPacked = containerNumbers && packType;
  const packing: LabelledValue[] = isPacked
    ? [
        ['Pack', containerNumbers],
        ['Pack Type', packType],
      ]
    : [];
  const locationAndOwner: LabelledValue[] = [
    ['Location', object.rclocation || object.clocation],
    ['Owner', object.rcowner || object.ccarton],
    ['Client Ref', object.rcclientref || object.ciso],
  ];
  // A container has no artist. The same column contains its type, such as "Crate".
  if (kind === 'Container')
    return valueList([...typeAndNumber, ...packing, ['Marking', title], ['Type', maker], ...locationAndOwner]);
  return valueList([
    ...typeAndNumber,
    ['Part Of', object.rcparent || object.cdeftype],
    ...packing,
    ['Title', title],
    ['Artist', maker],
    ['Description', object.rcpackdesc || object.cdiaryname],
    ['Medium', object.rcitemfinish || object.cspecial],
    ['Work Year', object.rcyear || object.cshowbrch],
    ...locationAndOwner,
  ]);
}

/** The owner of the object has chosen the labels of the first three. */
const extraValues = (object: ShownObject): LabelledValue[] => [
  [object.projnolabel ?? '', object.cprojno || object.rcprojno],
  [object.sidemarklabel ?? '', object.csidemark || object.rcsidemark],
  [object.sourcelabel ?? '', object.csource || object.rcsource],
  ['BCN', object.clot || object.rclot || 'NA'],
  ['Ed', object.rcserial],
];

/** A report prints the notes of all checks, so that new damage can be distinguished from earlier damage. */
function allConditions(object: ShownObject): LabelledValue[] {
  const { rccondition: originNote, ccondition: warehouseNote, rccurrentcondition: destinationNote } = object;
  const { rcmarktypeall: checkNames } = object;
  const checkNotes = checkNoteHeadings(checkNames).map((checkName, index): LabelledValue => {
    const { comment: commentColumn } = columnsOfCheck(index + 1);
    return [checkName, notesOfCrew(object[commentColumn] ?? '')];
  });
  return [['Condition', combineNotes(originNote, warehouseNote)], ['Condition Dest', destinationNote], ...checkNotes];
}

const formatNumber = (label: string, value?: string): LabelledValue => [label, value && strings.num(value)];

const sizeValues = (size: readonly string[]): LabelledValue[] =>
  ['Length', 'Width', 'Height'].map((side, index) => formatNumber(`${translate(side)} (${lengthUnit()})`, size[index]));

export const orNone = (text?: string, none = 'N.A'): string => text || translate(none);

/** For example "Oil on canvas - 6 x 120 x 90cm - 9kgs". */
export function mediumAndSize(object: ShownObject, noMedium?: string): string {
  const { rcitemfinish: mediumInJob, cspecial: mediumInWarehouse } = object;
  // Because of `source: 'jobObjects'`, the measurements of the job's item take precedence over those of the warehouse.
  const { size, weight, weightUnit } = calculateMeasurements({ ...object, source: 'jobObjects' });
  const sizeText = size.map((side) => strings.num(side)).join(' x ');
  const medium = orNone(mediumInJob || mediumInWarehouse, noMedium);
  return joinWithDashes(medium, `${sizeText}${lengthUnit()}`, `${strings.num(weight)}${weightUnit}`);
}

const heading = (text: string) => html`<h3>${translate(text)}</h3>`;

function measurementLists({ size, casing: containerSize, cubicMetres, cubicFeet, lbs, kgs }: Measurements) {
  const volumesAndWeights = [
    formatNumber('Volume (m3)', cubicMetres),
    formatNumber('Volume (ft3)', cubicFeet),
    formatNumber('Weight (lbs)', lbs),
    formatNumber('Weight (kgs)', kgs),
  ];
  return html`
  ${shouldShowExtraInfo() ? heading('Object dimensions:') : nothing}
  <div class="objectFigures">
    ${nonEmptyValueList(sizeValues(size))}
    ${nonEmptyValueList(volumesAndWeights)}
  </div>
  ${containerSize ? html`${heading('Casing dimensions:')}<div class="objectFigures">${nonEmptyValueList(sizeValues(containerSize))}</div>` : nothing}`;
}

/** A report has already loaded the content of the photo. On the screen, the photo is loaded when it becomes visible. */
function photo(file: NonNullable<ShownObject['image']>[number]) {
  const { fidata: content, fiencoding: contentType, fidesc: description = '' } = file;
  if (!content) return picture(file);
  const url = content.startsWith('data:') ? content : `data:${contentType};base64,${content}`;
  return html`<img alt=${description} src=${url}>`;
}

export const unconfirmedNote = ({ isUnconfirmed }: MoveState) =>
  isUnconfirmed
    ? html`<p class="state objectUnconfirmed">${icon('time')}${translate('Move not confirmed by the office yet')}</p>`
    : nothing;

function objectOrContainerDetails(object: ShownObject, conditions: readonly LabelledValue[]) {
  const measurements = calculateMeasurements(object);
  // The last use has the CSS class `showLastUsedInfo`, by which a parameter of the report can hide it in the PDF.
  return html`
    ${unconfirmedNote(object)}
    ${mainValueList(object, measurements.containerText)}
    ${nonEmptyValueList(lastUse(object), 'showLastUsedInfo')}
    ${shouldShowExtraInfo() ? nonEmptyValueList(extraValues(object)) : nothing}
    ${nonEmptyValueList(conditions, 'objectCondition')}
    ${measurementLists(measurements)}
    ${object.image?.length ? html`<div class="objectImages">${object.image.map(photo)}</div>` : nothing}`;
}

/** If a search has found nothing, `kind` is "No", and `cdesc` contains a text that says so. */
function panelContent(kind: string, object: ShownObject, conditions: readonly LabelledValue[]) {
  if (kind === 'Object') return objectOrContainerDetails(object, conditions);
  if (kind === 'No') return html`<p class="objectNone">${translate(object.cdesc ?? '')}</p>`;
  if (kind === 'Pallet')
    return valueList([
      ['Type', translate(kind)],
      ['Number', object.ccode],
    ]);
  if (kind === 'Location') {
    return valueList([
      ['Type', translate(kind)],
      ['Code', object.ccode],
      ['Description', translate(object.cdesc ?? '')],
      ['Agent', object.cdomtypes],
      ['Area', object.cex],
      ['Area Code', object.cshort],
      ['Location', object.ckeyaction],
      ['Size', object.ccost],
    ]);
  }
  return valueList([
    ['Type', translate(kind)],
    ['Code', object.cnumber],
    ['Description', object.cdesc],
    ['Location', object.clocation],
    ...lastUse(object),
  ]);
}

function panel(object: ShownObject, conditions: readonly LabelledValue[]) {
  const kind = object.ctype || 'Object';
  return html`<section class="objectPanel"><h2>${translate(`${kind} Information`)}</h2>${panelContent(kind, object, conditions)}</section>`;
}

export const row = (object: ShownObject) => panel(object, [['Condition', object.rccondition || object.ccondition]]);

export const rowForReport = (object: ShownObject) => panel(object, allConditions(object));
