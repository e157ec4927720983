import type { DynamicModalField, Form } from '#core/toolkit/editor/dynamicModal';
import type { JobLine } from '#database/rows';
import { type PackingColumns, pickPackingColumns } from '#records/items/packing/packList';
import { PackCounters } from '../packing/packCounters';

/** An item in its form. `xpad` are the millimetres by which a crate is larger than the item, in each dimension. */
export type ItemFormValues = JobLine & { xpad: string };
export type ItemField = DynamicModalField<ItemFormValues>;
export type ItemForm = Form<ItemFormValues>;

/**
 * The state of an open form in which the user edits one or several inventory items, besides the values in its fields.
 * Create a new session each time a form opens.
 */
export class EditSession {
  /** Counts the packing materials, such as cartons, while the user taps on them. */
  readonly packCounters = new PackCounters();
  /** The columns for which the user has chosen a value, even if it is the one that the form already showed. */
  readonly pickedColumns = new Set<keyof ItemFormValues>();
  /** The packing materials that the form shows. */
  packing: PackingColumns;
  /** The packing materials that were in the database when the form last read them. */
  storedPacking: PackingColumns;
  /**
   * The quantity (`rcest`) and volume (`rccube`) when the user last counted the packing materials. If these grow later,
   * the app increases the materials in proportion.
   */
  sizeAtLastCount: Partial<Pick<JobLine, 'rcest' | 'rccube'>> = {};
  /** The volume that was calculated from the dimensions. It is kept here because the form may have no field for it. */
  volumeFromDimensions: Partial<Pick<JobLine, 'rccube'>> = {};

  constructor(
    /** The item as it was stored when the form was opened. If there are several, it is the one that the form shows. */
    readonly openedItem: JobLine,
    /** The row IDs of all edited items. */
    readonly ids: readonly number[] = [openedItem.tableID],
  ) {
    this.packing = pickPackingColumns(openedItem);
    this.storedPacking = this.packing;
  }
}
