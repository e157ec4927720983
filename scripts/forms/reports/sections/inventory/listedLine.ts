import type { Remcost } from '#database/rows';
import { isDeliveryName } from '#records/diary/entryKind';
import { type CheckColumn, columnsOfCheck, namesForCheckNotes } from '#records/items/checks/checkColumns';
import { notesOfCrew } from '#records/items/checks/checkOff';
import type { Pieces } from '#records/jobs/fineArt';
import { strings } from '#session/formats/strings';
import { combineNotes } from '#values/text/notes';
import type { ReportSettings } from '../../build/settings';
import type { RowGroup } from '../common';
import type { SummaryGroup } from './counts';

export const extraColumns = {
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

type ExtraColumn = (typeof extraColumns)[keyof typeof extraColumns];

/** What a report can print of a line: what every listing reads, and what the office's settings or its checks add. */
export type ListedLine = Pick<Remcost, (typeof listedColumns)[number]> &
  Partial<Pick<Remcost, ExtraColumn | CheckColumn>>;

export interface ExtraField {
  label: string;
  column: ExtraColumn;
  /** The comments of checks that say the same of a line. */
  comments: readonly CheckColumn[];
}

/** The goods of a job, ready for paper. */
export interface InventoryListing extends Pieces {
  groups: RowGroup<ListedLine>[];
  isActual: boolean;
  isFineArt: boolean;
  /** What stands under each description. */
  extras: ExtraField[];
  /** The numbers of the checks whose marks stand in the place of the usual columns. */
  checks?: number[];
  /** The marks given at the report's diary entry, by the office's id of the line. */
  entryResults: Map<string, string[]>;
  summary?: SummaryGroup[];
}

/** Damage that was found at the delivery may stand in the comment of its check. */
const arrivalComments = (checkTypes?: string): CheckColumn[] =>
  namesForCheckNotes(checkTypes).flatMap((name, place) =>
    isDeliveryName(name) ? columnsOfCheck(place + 1).comment : [],
  );

/** The fields that the office wants under each description. */
export const extraFields = ({ extrainventoryfields = '' }: ReportSettings, checkTypes?: string): ExtraField[] =>
  extrainventoryfields
    .split(',')
    .filter((name): name is keyof typeof extraColumns => Object.hasOwn(extraColumns, name))
    .map((name) => ({
      label: name.replace(/(?<=.)[A-Z]/g, ' $&'),
      column: extraColumns[name],
      comments: name === 'DestCondition' ? arrivalComments(checkTypes) : [],
    }));

const figures: readonly string[] = ['rcinstotal', 'rclbstotal'];

/** Those of them that say something about this line: neither a blank nor a zero does. */
export const extraInventoryInfoGenerator = (line: ListedLine, fields: readonly ExtraField[]) =>
  fields
    .map(({ label, column, comments }) => ({
      label,
      column,
      text: comments.map((comment) => notesOfCrew(line[comment] ?? '')).reduce(combineNotes, line[column] ?? ''),
    }))
    .filter(({ text }) => Number(text) !== 0)
    .map(({ label, column, text }) => ({ label, value: figures.includes(column) ? strings.num(text) : text }));
