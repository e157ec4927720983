import '#styles/work/objectPanel.css';
import { html, nothing } from 'lit';
import { picture } from '#core/media/stored/picture';
import { icon } from '#core/view/controls/icons';
import { calculateMeasurements, type ShownObject } from '#forms/warehouse/records/objectMeasurements';
import { type MoveState, shouldShowExtraInfo } from '#forms/warehouse/records/objectRecords';
import { columnsOfCheck, namesForCheckNotes } from '#records/items/checks/checkColumns';
import { notesOfCrew } from '#records/items/checks/checkOff';
import { dates } from '#session/formats/dates';
import { lengthUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { combineNotes } from '#values/text/notes';
import { joinWithDashes } from '#values/text/strings';

export type { ShownObject };

type Fact = readonly [label: string, value: string | undefined];
type Figures = ReturnType<typeof calculateMeasurements>;

/** The classes `label` and `field` are what the office's style for reports is written for. */
const fact = ([label, value]: Fact) =>
  html`<div><dt class="label">${translate(label)}:</dt><dd class="field">${value}</dd></div>`;

const always = (facts: readonly Fact[], look = '') =>
  facts.length ? html`<dl class="objectFacts ${look}">${facts.map(fact)}</dl>` : nothing;

const known = (facts: readonly Fact[], look = '') =>
  always(
    facts.filter(([label, value]) => label && value),
    look,
  );

const lastUse = ({ clastusedref, clastuseddateISO }: ShownObject): Fact[] => [
  ['Last Used On', clastusedref],
  ['Last Used Date', clastuseddateISO && dates.display(clastuseddateISO)],
];

function identity(object: ShownObject, pack: string) {
  const kind = object.rcclientnumber || object.cextra;
  const [title, maker] = [object.rcdesc || object.cdesc, object.rcitemmake || object.cpacktypelist];
  const packType = object.rcpacktype || object.cpacktype;
  const head: Fact[] = [
    ['Type', translate(kind ?? '')],
    ['Reference', object.rcbarcode || object.cnumber],
  ];
  const packing: Fact[] =
    pack && packType
      ? [
          ['Pack', pack],
          ['Pack Type', packType],
        ]
      : [];
  const tail: Fact[] = [
    ['Location', object.rclocation || object.clocation],
    ['Owner', object.rcowner || object.ccarton],
    ['Client Ref', object.rcclientref || object.ciso],
  ];
  if (kind === 'Container') return always([...head, ...packing, ['Marking', title], ['Type', maker], ...tail]);
  return always([
    ...head,
    ['Part Of', object.rcparent || object.cdeftype],
    ...packing,
    ['Title', title],
    ['Artist', maker],
    ['Description', object.rcpackdesc || object.cdiaryname],
    ['Medium', object.rcitemfinish || object.cspecial],
    ['Work Year', object.rcyear || object.cshowbrch],
    ...tail,
  ]);
}

const extras = (object: ShownObject): Fact[] => [
  [object.projnolabel ?? '', object.cprojno || object.rcprojno],
  [object.sidemarklabel ?? '', object.csidemark || object.rcsidemark],
  [object.sourcelabel ?? '', object.csource || object.rcsource],
  ['BCN', object.clot || object.rclot || 'NA'],
  ['Ed', object.rcserial],
];

/** For the condition report: each state in which it was found, so that a damage can be told from what was there before. */
const states = (object: ShownObject): Fact[] => [
  ['Condition', combineNotes(object.rccondition, object.ccondition)],
  ['Condition Dest', object.rccurrentcondition],
  ...namesForCheckNotes(object.rcmarktypeall).map(
    (name, place): Fact => [name, notesOfCrew(object[columnsOfCheck(place + 1).comment] ?? '')],
  ),
];

const figure = (label: string, value?: string): Fact => [label, value && strings.num(value)];

const sides = (size: readonly string[]): Fact[] =>
  ['Length', 'Width', 'Height'].map((side, place) => figure(`${translate(side)} (${lengthUnit()})`, size[place]));

export const orNone = (text?: string, none = 'N.A'): string => text || translate(none);

/** Medium, size and weight in a line. */
export function mediumAndSize(line: ShownObject, noMedium?: string): string {
  const { size, weight, weightUnit } = calculateMeasurements({ ...line, source: 'jobObjects' });
  const sides = size.map((side) => strings.num(side)).join(' x ');
  const medium = orNone(line.rcitemfinish || line.cspecial, noMedium);
  return joinWithDashes(medium, `${sides}${lengthUnit()}`, `${strings.num(weight)}${weightUnit}`);
}

const caption = (text: string) => html`<h3>${translate(text)}</h3>`;

const measurements = ({ size, casing, metres, feet, lbs, kgs }: Figures) => html`
  ${shouldShowExtraInfo() ? caption('Object dimensions:') : nothing}
  <div class="objectFigures">
    ${known(sides(size))}
    ${known([figure('Volume (m3)', metres), figure('Volume (ft3)', feet), figure('Weight (lbs)', lbs), figure('Weight (kgs)', kgs)])}
  </div>
  ${casing ? html`${caption('Casing dimensions:')}<div class="objectFigures">${known(sides(casing))}</div>` : nothing}`;

function photo(file: NonNullable<ShownObject['image']>[number]) {
  const { fidata, fiencoding, fidesc = '' } = file;
  if (!fidata) return picture(file);
  return html`<img alt=${fidesc} src=${fidata.startsWith('data:') ? fidata : `data:${fiencoding};base64,${fidata}`}>`;
}

export const unconfirmedNote = ({ isUnconfirmed }: MoveState) =>
  isUnconfirmed
    ? html`<p class="state objectUnconfirmed">${icon('time')}${translate('Move not confirmed by the office yet')}</p>`
    : nothing;

function fineArt(object: ShownObject, conditions: readonly Fact[]) {
  const figures = calculateMeasurements(object);
  return html`
    ${unconfirmedNote(object)}
    ${identity(object, figures.pack)}
    ${known(lastUse(object), 'showLastUsedInfo')}
    ${shouldShowExtraInfo() ? known(extras(object)) : nothing}
    ${known(conditions, 'objectCondition')}
    ${measurements(figures)}
    ${object.image?.length ? html`<div class="objectImages">${object.image.map(photo)}</div>` : nothing}`;
}

function body(kind: string, object: ShownObject, conditions: readonly Fact[]) {
  if (kind === 'Object') return fineArt(object, conditions);
  if (kind === 'No') return html`<p class="objectNone">${translate(object.cdesc ?? '')}</p>`;
  if (kind === 'Pallet')
    return always([
      ['Type', translate(kind)],
      ['Number', object.ccode],
    ]);
  if (kind === 'Location') {
    return always([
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
  return always([
    ['Type', translate(kind)],
    ['Code', object.cnumber],
    ['Description', object.cdesc],
    ['Location', object.clocation],
    ...lastUse(object),
  ]);
}

function panel(object: ShownObject, conditions: readonly Fact[]) {
  const kind = object.ctype || 'Object';
  return html`<section class="objectPanel"><h2>${translate(`${kind} Information`)}</h2>${body(kind, object, conditions)}</section>`;
}

/** All that is known of one object, place or pallet. */
export const row = (object: ShownObject) => panel(object, [['Condition', object.rccondition || object.ccondition]]);

export const rowForReport = (object: ShownObject) => panel(object, states(object));
