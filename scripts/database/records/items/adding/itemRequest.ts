import type { SaveRow } from '#database/database';
import type { JobLine, ReferenceData } from '#database/rows';

export type RawValue = string | number | null | undefined;

/**
 * An entry of the catalogue, a line to copy, or just a few of their columns. The names without a prefix are quantities
 * of a material.
 */
export type ItemSource = { [K in Exclude<keyof ReferenceData | keyof JobLine, 'tableID'>]?: RawValue } & {
  tableID?: RawValue;
  /** The estimated quantity. */
  qty?: RawValue;
  /** The used quantity. */
  actual?: RawValue;
  /** The quantity that the crew takes along beside the estimated one. */
  extra?: RawValue;
  /** The quantity that was taken out of the store. */
  out?: RawValue;
  /** The quantity that was returned to the store. */
  units?: RawValue;
};

/** If a source has a room, a destination and so on, these take precedence over the values here. */
export interface InventoryAddWrapper {
  /** Each source becomes a new line. An empty source adds no line, but uses up a number. */
  items?: readonly (ItemSource | null | undefined)[];
  /** "E" for estimated items, "A" for actual ones. */
  estAct?: string;
  /** The job number. It may have either name. The default is the current job. */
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
  /** The number of the first line. It is used even if the settings don't number items automatically. */
  forceNo?: RawValue;
  /** With "Y", the first line gets the number after `startNo`. Otherwise it gets the number after the highest one. */
  startManual?: string;
  startNo?: RawValue;
  /** Numbers that are skipped. */
  numList?: readonly (string | number)[];
  /** Changes of existing lines. They are saved in the same transaction as the new lines. */
  changes?: readonly SaveRow<'Remcost'>[];
  /** If true, the new lines are not sent to the server. */
  bypass?: boolean;
}

/** The values that a new item takes over from the item that was entered before. */
export interface PreservedValues {
  rcpacker?: string;
  rcpackshortcut?: string;
  rclot?: string;
  rctag?: string;
  rcbarcode?: string;
}
