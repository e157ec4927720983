import type { TableIndex } from './dataMap';

/** The lines that carry a running item number. A read finds the indexes only if it says the same, word for word. */
export const IS_NUMBERED_LINE = "rcactuals = 'A' AND rctype IN ('Furniture', 'Object', 'Packing')";

/** The few lines that were made for a label which no known piece bore. */
export const IS_UNKNOWN_ITEM = "rcactuals = 'A' AND rcdesc = 'Unknown Item'";

const plain = (Id: string, Fields: string): TableIndex => ({ Id, Table: 'Remcost', Fields });

type PartialIndex = TableIndex & { Where: string };

const numbered = (Id: string, columns: string): PartialIndex => ({
  ...plain(Id, `${columns}, cast(rcno AS integer)`),
  Where: IS_NUMBERED_LINE,
});

export const itemIndexes = [
  // With these the highest number of a job, or of one destination in it, is found without reading the job's lines.
  numbered('Number', 'rpidnumber'),
  numbered('NumberTo', 'rpidnumber, rcto'),
  { ...plain('Unknown', 'rpidnumber'), Where: IS_UNKNOWN_ITEM },
  // The day's tasks lie among the items of every job.
  plain('Day', 'rctable, rcdate'),
  // What the office sends is compared with what is there: by its keys for items and for inventory lines, and by our mark.
  plain('Rcid', 'rcid'),
  plain('Riid', 'riid'),
  plain('Unique', 'rcunique'),
  // No label of a roll is given twice, in whichever job.
  plain('Barcode', 'rcbarcode'),
];
