import type { TableIndex } from './dataMap';

/**
 * Items with a running number. `rcactuals` is "A" for actual items, in contrast to estimated ones. The database only
 * uses the indexes below if a query contains exactly this text.
 */
export const IS_NUMBERED_LINE = "rcactuals = 'A' AND rctype IN ('Furniture', 'Object', 'Packing')";

/** The few items that were created because a scanned label didn't belong to any item. */
export const IS_UNKNOWN_ITEM = "rcactuals = 'A' AND rcdesc = 'Unknown Item'";

type PartialIndex = TableIndex & { Where: string };

const createIndex = (Id: string, Fields: string): TableIndex => ({ Id, Table: 'Remcost', Fields });

const createNumberIndex = (Id: string, columns: string): PartialIndex => ({
  ...createIndex(Id, `${columns}, cast(rcno AS integer)`),
  Where: IS_NUMBERED_LINE,
});

/** A job may have thousands of items. Further indexes of their table are in `xml/datamap.xml`. */
export const itemIndexes = [
  // Find the highest item number of a job, or of one destination in it, without reading all items.
  createNumberIndex('Number', 'rpidnumber'),
  createNumberIndex('NumberTo', 'rpidnumber, rcto'),
  { ...createIndex('Unknown', 'rpidnumber'), Where: IS_UNKNOWN_ITEM },
  // Find the tasks of a day, which are in the same table as the items of all jobs.
  createIndex('Day', 'rctable, rcdate'),
  // Find the stored copy of a received row by the server's keys or by the client ID.
  createIndex('Rcid', 'rcid'),
  createIndex('Riid', 'riid'),
  createIndex('Unique', 'rcunique'),
  // Find out whether a label was already used, in any job.
  createIndex('Barcode', 'rcbarcode'),
];
