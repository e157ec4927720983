import type { DynamicModalField, Form } from '#core/toolkit/editor/dynamicModal';
import type { JobLine } from '#database/rows';
import { type PackingColumns, pickPackingColumns } from '#records/items/packing/packList';
import { PackCounters } from '../packing/packCounters';

/** `xpad` are the millimetres by which a crate is larger than the item in each dimension. */
export type ItemFormValues = JobLine & { xpad: string };
export type ItemField = DynamicModalField<ItemFormValues>;
export type ItemForm = Form<ItemFormValues>;

/** The state of an open form, besides the values in its fields. */
export class EditSession {
  readonly packCounters = new PackCounters();
  /** Includes columns for which the user has chosen the value that the form already showed. */
  readonly pickedColumns = new Set<keyof ItemFormValues>();
  /** The packing materials that the form shows. */
  packing: PackingColumns;
  /** The packing materials that were in the database when the form last read them. */
  storedPacking: PackingColumns;
  /** The size when the packing materials were last counted. If it changes later, the materials change in proportion. */
  sizeAtLastCount: Partial<Pick<JobLine, 'rcest' | 'rccube'>> = {};
  /** Kept here because the form may have no field for the volume. */
  volumeFromDimensions: Partial<Pick<JobLine, 'rccube'>> = {};

  constructor(
    /** As it was stored when the form was opened. If the form is for several items, this is the one that it shows. */
    readonly openedItem: JobLine,
    readonly ids: readonly number[] = [openedItem.tableID],
  ) {
    this.packing = pickPackingColumns(openedItem);
    this.storedPacking = this.packing;
  }
}
