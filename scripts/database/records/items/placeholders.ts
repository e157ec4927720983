import type { Remcost } from '#database/rows';
import { isValidKey } from '#values/varcheck';

/* A line that a scan has made for a label that no known piece bore. Nobody has said yet what it is. */

export const UNKNOWN_ITEM = 'Unknown Item';
export const SCANNED_OBJECT = 'Scanned Object Barcode';

/** A piece that was only counted, by the number on its label. */
export const COUNTED_ITEM = 'Item';

export const isOnlyCounted = ({ rcdesc, inid }: Pick<Remcost, 'rcdesc' | 'inid'>): boolean =>
  rcdesc === COUNTED_ITEM && !isValidKey(inid);

export const isUnknown = ({ rcdesc }: Pick<Remcost, 'rcdesc'>): boolean =>
  rcdesc === UNKNOWN_ITEM || !!rcdesc?.includes(SCANNED_OBJECT);
