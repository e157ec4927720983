import type { JobLine } from '#database/rows';
import { isValidKey } from '#values/varcheck';

/*
 * Placeholders for items of which the app only knows the label. They are identified by their descriptions (`rcdesc`).
 */

/** The description of the line that the app creates when somebody scans a label that no item has. */
export const UNKNOWN_ITEM = 'Unknown Item';

/** The start of the description of a scanned work of art that isn't known yet. The scanned code follows. */
export const SCANNED_OBJECT = 'Scanned Object Barcode';

/** The description of an item of which the crew has only entered the number, but not what it is. */
export const ITEM_WITHOUT_DESCRIPTION = 'Item';

/**
 * Whether the crew has only entered the number of an item, but not what it is. An item from the catalogue may also be
 * called "Item", but it has a code.
 */
export const hasOnlyNumber = ({ rcdesc: description, inid: code }: Pick<JobLine, 'rcdesc' | 'inid'>): boolean =>
  description === ITEM_WITHOUT_DESCRIPTION && !isValidKey(code);

/** Whether an item is a placeholder for a scanned label that no item has. */
export const isUnknown = ({ rcdesc: description }: Pick<JobLine, 'rcdesc'>): boolean =>
  description === UNKNOWN_ITEM || !!description?.includes(SCANNED_OBJECT);
