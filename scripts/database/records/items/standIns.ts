import type { Remcost } from '#database/rows';

/* A line that a scan has made for a label that no known piece bore. Nobody has said yet what it is. */

export const UNKNOWN_ITEM = 'Unknown Item';
export const SCANNED_OBJECT = 'Scanned Object Barcode';

export const isUnknown = ({ rcdesc }: Pick<Remcost, 'rcdesc'>): boolean =>
  rcdesc === UNKNOWN_ITEM || !!rcdesc?.includes(SCANNED_OBJECT);
