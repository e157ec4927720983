import type { JobLine } from '#database/rows';
import { isValidKey } from '#values/varcheck';

/* A placeholder is an item of which the app only knows the label. These descriptions (`rcdesc`) identify it. */

/** For a scanned label that no item has. */
export const UNKNOWN_ITEM = 'Unknown Item';

/** For a scanned work of art that isn't known yet. The code follows: "Scanned Object Barcode - 20001A". */
export const SCANNED_OBJECT = 'Scanned Object Barcode';

/** For an item of which the crew has only entered the number. */
export const ITEM_WITHOUT_DESCRIPTION = 'Item';

/** An item from the catalogue may also be called "Item", but it has a code. */
export const hasOnlyNumber = ({ rcdesc: description, inid: code }: Pick<JobLine, 'rcdesc' | 'inid'>): boolean =>
  description === ITEM_WITHOUT_DESCRIPTION && !isValidKey(code);

/** Returns false for an item that only has a number. */
export const isUnknown = ({ rcdesc: description }: Pick<JobLine, 'rcdesc'>): boolean =>
  description === UNKNOWN_ITEM || !!description?.includes(SCANNED_OBJECT);
