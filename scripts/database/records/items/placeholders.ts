import type { Remcost } from '#database/rows';
import { isValidKey } from '#values/varcheck';

/*
 * Lines that stand in for items of which the app only knows the label. Their descriptions (`rcdesc`) tell them apart.
 */

/** The description of the line that the app creates when somebody scans a label that no item has. */
export const UNKNOWN_ITEM = 'Unknown Item';

/** The same for a work of art. Its description also holds the scanned code. */
export const SCANNED_OBJECT = 'Scanned Object Barcode';

/** The description of an item that was only counted: the crew has added it by its number and not by what it is. */
export const COUNTED_ITEM = 'Item';

/**
 * Whether an item was only counted. An item from the catalogue may also be called "Item", but it has a code (`inid`).
 */
export const isOnlyCounted = ({ rcdesc, inid }: Pick<Remcost, 'rcdesc' | 'inid'>): boolean =>
  rcdesc === COUNTED_ITEM && !isValidKey(inid);

export const isUnknown = ({ rcdesc }: Pick<Remcost, 'rcdesc'>): boolean =>
  rcdesc === UNKNOWN_ITEM || !!rcdesc?.includes(SCANNED_OBJECT);
