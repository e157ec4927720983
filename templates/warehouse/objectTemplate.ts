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

/** A list of values with their labels. Without any, nothing is drawn. */
const valueList = (values: readonly LabelledValue[], className = '') =>
  values.length ? html`<dl class="objectFacts ${className}">${values.map(labelledValue)}</dl>` : nothing;

/** Values without a label or without a text are left out. */
const nonEmptyValueList = (values: readonly LabelledValue[], className = '') =>
  valueList(
    values.filter(([label, value]) => label && value),
    className,
  );

const lastUse = ({ clastusedref, clastuseddateISO }: ShownObject): LabelledValue[] => [
  ['Last Used On', clastusedref],
  ['Last Used Date', clastuseddateISO && dates.display(clastuseddateISO)],
];

/**
 * What an object is, where it is and to whom it belongs. Each value comes from the line of the job (columns with "rc"),
 * or else from the warehouse. A container has a marking where a work of art has title and artist.
 */
function objectDetails(object: ShownObject, pack: string) {
  const kind = object.rcclientnumber || object.cextra;
  const title = object.rcdesc || object.cdesc;
  const maker = object.rcitemmake || object.cpacktypelist;
  const packType = object.rcpacktype || object.cpacktype;
  const typeAndNumber: LabelledValue[] = [
    ['Type', translate(kind ?? '')],
    ['Reference', object.rcbarcode || object.cnumber],
  ];
  const packing: LabelledValue[] =
    pack && packType
      ? [
          ['Pack', pack],
          ['Pack Type', packType],
        ]
      : [];
  const locationAndOwner: LabelledValue[] = [
    ['Location', object.rclocation || object.clocation],
    ['Owner', object.rcowner || object.ccarton],
    ['Client Ref', object.rcclientref || object.ciso],
  ];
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

/** Further values, some of them with labels that the owner of the object has chosen. */
const extraValues = (object: ShownObject): LabelledValue[] => [
  [object.projnolabel ?? '', object.cprojno || object.rcprojno],
  [object.sidemarklabel ?? '', object.csidemark || object.rcsidemark],
  [object.sourcelabel ?? '', object.csource || object.rcsource],
  ['BCN', object.clot || object.rclot || 'NA'],
  ['Ed', object.rcserial],
];

/**
 * The conditions in which an object was found: at the origin, at the destination, and at each check. A report prints
 * all of them, so that new damage can be distinguished from earlier damage.
 */
const allConditions = (object: ShownObject): LabelledValue[] => [
  ['Condition', combineNotes(object.rccondition, object.ccondition)],
  ['Condition Dest', object.rccurrentcondition],
  ...checkNoteHeadings(object.rcmarktypeall).map(
    (checkName, index): LabelledValue => [checkName, notesOfCrew(object[columnsOfCheck(index + 1).comment] ?? '')],
  ),
];

const formatNumber = (label: string, value?: string): LabelledValue => [label, value && strings.num(value)];

const sizeValues = (size: readonly string[]): LabelledValue[] =>
  ['Length', 'Width', 'Height'].map((side, index) => formatNumber(`${translate(side)} (${lengthUnit()})`, size[index]));

export const orNone = (text?: string, none = 'N.A'): string => text || translate(none);

/** Medium, size and weight in one line, for example "Oil on canvas - 6 x 120 x 90cm - 9kgs". */
export function mediumAndSize(line: ShownObject, noMedium?: string): string {
  const { size, weight, weightUnit } = calculateMeasurements({ ...line, source: 'jobObjects' });
  const sizeText = size.map((side) => strings.num(side)).join(' x ');
  const medium = orNone(line.rcitemfinish || line.cspecial, noMedium);
  return joinWithDashes(medium, `${sizeText}${lengthUnit()}`, `${strings.num(weight)}${weightUnit}`);
}

const heading = (text: string) => html`<h3>${translate(text)}</h3>`;

/** The size, volumes and weights of an object, and the size of the container in which it is packed (`casing`). */
function measurementLists({ size, casing, metres, feet, lbs, kgs }: Measurements) {
  const volumesAndWeights = [
    formatNumber('Volume (m3)', metres),
    formatNumber('Volume (ft3)', feet),
    formatNumber('Weight (lbs)', lbs),
    formatNumber('Weight (kgs)', kgs),
  ];
  return html`
  ${shouldShowExtraInfo() ? heading('Object dimensions:') : nothing}
  <div class="objectFigures">
    ${nonEmptyValueList(sizeValues(size))}
    ${nonEmptyValueList(volumesAndWeights)}
  </div>
  ${casing ? html`${heading('Casing dimensions:')}<div class="objectFigures">${nonEmptyValueList(sizeValues(casing))}</div>` : nothing}`;
}

/** A photo of the object. Without its content, it is loaded when it becomes visible. */
function photo(file: NonNullable<ShownObject['image']>[number]) {
  const { fidata, fiencoding, fidesc = '' } = file;
  if (!fidata) return picture(file);
  return html`<img alt=${fidesc} src=${fidata.startsWith('data:') ? fidata : `data:${fiencoding};base64,${fidata}`}>`;
}

export const unconfirmedNote = ({ isUnconfirmed }: MoveState) =>
  isUnconfirmed
    ? html`<p class="state objectUnconfirmed">${icon('time')}${translate('Move not confirmed by the office yet')}</p>`
    : nothing;

/** All details of a work of art or a container. */
function fineArtDetails(object: ShownObject, conditions: readonly LabelledValue[]) {
  const measurements = calculateMeasurements(object);
  return html`
    ${unconfirmedNote(object)}
    ${objectDetails(object, measurements.pack)}
    ${nonEmptyValueList(lastUse(object), 'showLastUsedInfo')}
    ${shouldShowExtraInfo() ? nonEmptyValueList(extraValues(object)) : nothing}
    ${nonEmptyValueList(conditions, 'objectCondition')}
    ${measurementLists(measurements)}
    ${object.image?.length ? html`<div class="objectImages">${object.image.map(photo)}</div>` : nothing}`;
}

/** The content of the panel. `kind` is the type of the code, or "No" if a search has found nothing. */
function panelContent(kind: string, object: ShownObject, conditions: readonly LabelledValue[]) {
  if (kind === 'Object') return fineArtDetails(object, conditions);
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

/** The panel with all details of an object, a location or a pallet. */
export const row = (object: ShownObject) => panel(object, [['Condition', object.rccondition || object.ccondition]]);

export const rowForReport = (object: ShownObject) => panel(object, allConditions(object));
