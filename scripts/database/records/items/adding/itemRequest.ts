import type { SaveRow } from '#database/database';
import type { Code, Remcost } from '#database/rows';

export type RawValue = string | number | null | undefined;

/** What a new line is created from: an entry of the catalogue, a line to copy, or just a few of their columns. */
export type ItemSource = { [K in Exclude<keyof Code | keyof Remcost, 'tableID'>]?: RawValue } & {
  tableID?: RawValue;
  qty?: RawValue;
  actual?: RawValue;
  extra?: RawValue;
  out?: RawValue;
  units?: RawValue;
};

/**
 * The options for adding lines to a job. A source's own room, destination and so on come before those of the request.
 */
export interface InventoryAddWrapper {
  /** Each source becomes a new line. An empty entry adds no line, but uses up a number. */
  items?: readonly (ItemSource | null | undefined)[];
  /** "E" for estimated items, "A" for those that are really there. */
  estAct?: string;
  /** The job number, which may have either name. By default, this is the current job. */
  rp?: string;
  rpidnumber?: string;
  dest?: string;
  room?: string;
  origin?: string;
  destination?: string;
  condition?: string;
  packMethod?: string;
  packer?: string;
  /** In the format of the column `rcdate`. */
  date?: string;
  ddid?: RawValue;
  chid?: RawValue;
  payid?: string;
  /** "Y" for the inventory, "N" for materials. */
  invent?: string;
  autocreate?: string;
  linkid?: string;
  barcode?: RawValue;
  newProduct?: string;
  forceType?: string;
  /** The number of the first line, even if the settings don't number items. */
  forceNo?: RawValue;
  /**
   * With "Y", the first line gets the number after `startNo`. Otherwise it gets the number after the highest one in
   * use.
   */
  startManual?: string;
  startNo?: RawValue;
  /** Numbers that are skipped. */
  numList?: readonly (string | number)[];
  /** Changes of existing lines. They are saved together with the new lines, or nothing is saved. */
  changes?: readonly SaveRow<'Remcost'>[];
  /** If true, the new lines are not sent to the office. */
  bypass?: boolean;
}

/** The values that a new item gets from the item before it. */
export interface PreservedValues {
  rcpacker?: string;
  rcpackshortcut?: string;
  rclot?: string;
  rctag?: string;
  rcbarcode?: string;
}
