import type { SaveRow } from '#database/database';
import type { Code, Remcost } from '#database/rows';

export type RawValue = string | number | null | undefined;

/** What a new line is made from: a catalogue code, a line to copy, or a few of their fields. */
export type ItemSource = { [K in Exclude<keyof Code | keyof Remcost, 'tableID'>]?: RawValue } & {
  tableID?: RawValue;
  qty?: RawValue;
  actual?: RawValue;
  extra?: RawValue;
  out?: RawValue;
  units?: RawValue;
};

/** Asks for new job items. What a source says of itself goes before what the request says of all. */
export interface InventoryAddWrapper {
  /** One new line for each; an empty place adds none, but uses up its number. */
  items?: readonly (ItemSource | null | undefined)[];
  /** "E" for an estimate, "A" for what is really there. */
  estAct?: string;
  /** The job number, under either name; the current job's when left out. */
  rp?: string;
  rpidnumber?: string;
  dest?: string;
  room?: string;
  origin?: string;
  destination?: string;
  condition?: string;
  packMethod?: string;
  packer?: string;
  /** In the form of job items. */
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
  /** The number of the first line, whatever the settings say. */
  forceNo?: RawValue;
  /** "Y": numbers go on after `startNo`, not after the highest in use. */
  startManual?: string;
  startNo?: RawValue;
  /** Numbers to pass over. */
  numList?: readonly (string | number)[];
  /** Changes of lines that are there already: they are stored with the new ones, or nothing is. */
  changes?: readonly SaveRow<'Remcost'>[];
  /** The office is not told. */
  bypass?: boolean;
}

/** What the next item takes over from the one before. */
export interface PreservedValues {
  rcpacker?: string;
  rcpackshortcut?: string;
  rclot?: string;
  rctag?: string;
  rcbarcode?: string;
}
