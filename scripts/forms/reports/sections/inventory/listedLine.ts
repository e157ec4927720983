import type { Remcost } from '#database/rows';
import { isDeliveryName } from '#records/diary/entryKind';
import { type CheckColumn, checkNoteHeadings, columnsOfCheck } from '#records/items/checks/checkColumns';
import { notesOfCrew } from '#records/items/checks/checkOff';
import type { Pieces } from '#records/jobs/fineArt';
import { strings } from '#session/formats/strings';
import { combineNotes } from '#values/text/notes';
import type { ReportSettings } from '../../build/settings';
import type { RowGroup } from '../common';
import type { SummaryGroup } from './counts';

/**
 * The columns that the office can add under the description of each item, by the names that it uses for them in the
 * parameter "extrainventoryfields".
 */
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

/** The columns that are read for each inventory of a report. Reading whole rows would take several times as long. */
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

/**
 * A line of the inventory with the columns that a report can print: the usual ones, extra ones, and those of the
 * checks.
 */
export type ListedLine = Pick<Remcost, (typeof listedColumns)[number]> &
  Partial<Pick<Remcost, ExtraColumn | CheckColumn>>;

export interface ExtraField {
  label: string;
  column: ExtraColumn;
  /** The columns with the comments of checks that are printed in the same field. */
  comments: readonly CheckColumn[];
}

/** The inventory of a job as a report prints it. */
export interface InventoryListing extends Pieces {
  groups: RowGroup<ListedLine>[];
  /** Whether the items are listed as they were packed, and not as they were estimated. */
  isActual: boolean;
  isFineArt: boolean;
  /** The fields that are printed under the description of each item. */
  extras: ExtraField[];
  /** The numbers of the checks whose results are printed in place of quantity, volume and value. */
  checkNumbers?: number[];
  /** The results from the report's diary entry, by the office's id of the item. */
  entryResults: Map<string, string[]>;
  summary?: SummaryGroup[];
}

/**
 * Returns the columns with the comments of the checks at a delivery, because the crew may have noted there what was
 * damaged on arrival. `checkNames` are the checks of the job, for example "Loading,Delivery".
 */
const deliveryCommentColumns = (checkNames?: string): CheckColumn[] =>
  checkNoteHeadings(checkNames).flatMap((name, index) =>
    isDeliveryName(name) ? columnsOfCheck(index + 1).comment : [],
  );

/**
 * Returns the fields that the office wants under the description of each item, for example "PackMethod,Value". Unknown
 * names are ignored. The label is the name with spaces: "Pack Method".
 */
export const extraFields = ({ extrainventoryfields = '' }: ReportSettings, checkNames?: string): ExtraField[] =>
  extrainventoryfields
    .split(',')
    .filter((name): name is keyof typeof extraColumns => Object.hasOwn(extraColumns, name))
    .map((name) => ({
      label: name.replace(/(?<=.)[A-Z]/g, ' $&'),
      column: extraColumns[name],
      comments: name === 'DestCondition' ? deliveryCommentColumns(checkNames) : [],
    }));

const numberColumns: readonly string[] = ['rcinstotal', 'rclbstotal'];

/** Returns the extra fields of an item with their values. Fields that are blank or zero are left out. */
export const extraInventoryInfoGenerator = (line: ListedLine, fields: readonly ExtraField[]) =>
  fields
    .map(({ label, column, comments }) => {
      const crewNotes = comments.map((comment) => notesOfCrew(line[comment] ?? ''));
      return { label, column, text: crewNotes.reduce(combineNotes, line[column] ?? '') };
    })
    .filter(({ text }) => Number(text) !== 0)
    .map(({ label, column, text }) => ({ label, value: numberColumns.includes(column) ? strings.num(text) : text }));
