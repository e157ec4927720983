import type { JobLine } from '#database/rows';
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
 * The fields that a report can print under the description of each item. The office lists them by these names in the
 * parameter "extrainventoryfields". Each field has its column of the item.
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

/**
 * The columns of the items that are read for the inventory of a report. Reading whole rows would take several times as
 * long.
 */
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

/** An inventory item with the columns that a report can print: the usual ones, extra ones, and the check results. */
export type ListedItem = Pick<JobLine, (typeof listedColumns)[number]> &
  Partial<Pick<JobLine, ExtraColumn | CheckColumn>>;

export interface ExtraField {
  label: string;
  column: ExtraColumn;
  /** The columns with the comments from inventory checks that are printed in the same field. */
  comments: readonly CheckColumn[];
}

/** The inventory of a job as a report prints it. */
export interface InventoryListing extends Pieces {
  groups: RowGroup<ListedItem>[];
  /** Whether the items are listed as they were packed, and not as they were estimated. */
  isActual: boolean;
  isFineArt: boolean;
  /** The fields that are printed under the description of each item. */
  extraFields: ExtraField[];
  /** The numbers of the inventory checks whose results are printed instead of quantity, volume and value. */
  checkNumbers?: number[];
  /** The check results at the report's diary entry, by the server's key of the item. */
  entryResults: Map<string, string[]>;
  summary?: SummaryGroup[];
}

/**
 * Returns the columns with the crew's comments from the inventory checks at a delivery. They may say what was damaged
 * on arrival. `joinedCheckNames` are the checks of the job in one text, for example "Loading,Delivery".
 */
const deliveryCommentColumns = (joinedCheckNames?: string): CheckColumn[] =>
  checkNoteHeadings(joinedCheckNames).flatMap((name, index) => {
    const checkNumber = index + 1;
    return isDeliveryName(name) ? columnsOfCheck(checkNumber).comment : [];
  });

/**
 * Returns the fields that a report prints under the description of each item. The office lists them in a parameter of
 * the report, for example "PackMethod,Value". Unknown names are ignored. The label of a field is its name with spaces:
 * "Pack Method".
 */
export const parseExtraFields = (
  { extrainventoryfields = '' }: ReportSettings,
  joinedCheckNames?: string,
): ExtraField[] =>
  extrainventoryfields
    .split(',')
    .filter((name): name is keyof typeof extraColumns => Object.hasOwn(extraColumns, name))
    .map((name) => ({
      label: name.replace(/(?<=.)[A-Z]/g, ' $&'),
      column: extraColumns[name],
      comments: name === 'DestCondition' ? deliveryCommentColumns(joinedCheckNames) : [],
    }));

const numberColumns: readonly string[] = ['rcinstotal', 'rclbstotal'];

/**
 * Returns the extra fields that a report prints under the description of an item, such as the pack method, with their
 * labels and values. Fields that are blank or zero are left out.
 */
export const extraInventoryInfoGenerator = (item: ListedItem, fields: readonly ExtraField[]) =>
  fields.flatMap(({ label, column, comments: commentColumns }) => {
    const crewNotes = commentColumns.map((commentColumn) => notesOfCrew(item[commentColumn] ?? ''));
    const text = crewNotes.reduce(combineNotes, item[column] ?? '');
    const isBlankOrZero = Number(text) === 0;
    if (isBlankOrZero) return [];
    return { label, value: numberColumns.includes(column) ? strings.num(text) : text };
  });
