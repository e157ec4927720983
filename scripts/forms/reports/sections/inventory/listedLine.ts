import type { Remcost } from '#database/rows';
import { type MarkColumn, markColumns, noteNames } from '#records/items/checks/checkColumns';
import { typedNotes } from '#records/items/checks/checkMarks';
import { strings } from '#session/formats/strings';
import type { ReportSettings } from '../../build/settings';

const extraColumns = {
  Room: 'rcroom',
  Location: 'rclocation',
  Packing: 'rcpacktype',
  PackMethod: 'rcpackshortcut',
  Packer: 'rcpacker',
  Details: 'rcpackdesc',
  Special: 'rcspecial',
  Value: 'rcinstotal',
  'Weight(category)': 'rcweight',
  'Weight(lbs)': 'rclbstotal',
  LotColor: 'rclot',
  LotNumber: 'rctag',
  SerialNo: 'rcserial',
  DestCondition: 'rccurrentcondition',
  OrgCondition: 'rccondition',
} as const;

/** What every listing reads. Whole rows would take several times as long. */
export const listedColumns = [
  'tableID',
  'riid',
  'rctype',
  'rcno',
  'rcbarcode',
  'rcdesc',
  'rcvoiddesc',
  'rcto',
  'rcroom',
  'rcdiary',
  'rcest',
  'rccubetot',
  'rckgstotal',
  'rclbstotal',
  'rcinstotal',
  'rcinsvalue',
  'rcpackshortcut',
  'rcpacktype',
  'rcclientnumber',
  'rcclientref',
  'rcitemmake',
  'rcitemfinish',
  'rcmissing',
  'rcnotdelivered',
  'rcnotcollected',
] as const;

type ExtraColumn = (typeof extraColumns)[keyof typeof extraColumns] | 'rcitemcomment';

/** What a report can print of a line: what every listing reads, and what the office's settings or its checks add. */
export type ListedLine = Pick<Remcost, (typeof listedColumns)[number]> &
  Partial<Pick<Remcost, ExtraColumn | MarkColumn>>;

export interface ExtraField {
  label: string;
  column: ExtraColumn | MarkColumn;
}

/** A crew that ticks pieces off notes there how they have arrived, for the piece or for the check. */
const arrivalNotes = (checkTypes: string): ExtraField[] => [
  { label: 'Comments', column: 'rcitemcomment' },
  ...noteNames(checkTypes).map((label, place) => ({
    label,
    column: markColumns(place + 1).comment,
  })),
];

/** The fields that the office wants under each description. */
export function extraFields({ extrainventoryfields = '' }: ReportSettings, checkTypes = ''): ExtraField[] {
  const names = extrainventoryfields
    .split(',')
    .filter((name): name is keyof typeof extraColumns => Object.hasOwn(extraColumns, name));
  return [
    ...names.map((name) => ({ label: name.replace(/(?<=.)[A-Z]/g, ' $&'), column: extraColumns[name] })),
    ...(names.includes('DestCondition') ? arrivalNotes(checkTypes) : []),
  ];
}

const figures: readonly string[] = ['rcinstotal', 'rclbstotal'];

/** Those of them that say something about this line: neither a blank nor a zero does. */
export const extraInventoryInfoGenerator = (line: ListedLine, fields: readonly ExtraField[]) =>
  fields
    .map(({ label, column }) => ({ label, column, text: typedNotes(String(line[column] ?? '')) }))
    .filter(({ text }) => Number(text) !== 0)
    .map(({ label, column, text }) => ({ label, value: figures.includes(column) ? strings.num(text) : text }));
