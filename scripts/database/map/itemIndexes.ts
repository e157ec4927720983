import type { MapIndex } from './dataMap';

/** The lines that carry a running item number. A read finds the indexes only if it says the same, word for word. */
export const NUMBERED_LINES = "rcactuals = 'A' AND rctype IN ('Furniture', 'Object', 'Packing')";

const index = (Id: string, columns: string): MapIndex & { Where: string } => ({
  Id,
  Table: 'Remcost',
  Fields: `${columns}, cast(rcno AS integer)`,
  Where: NUMBERED_LINES,
});

/** With these the highest number of a job, or of one destination in it, is found without reading the job's lines. */
export const itemIndexes = [index('Number', 'rpidnumber'), index('NumberTo', 'rpidnumber, rcto')];
