import type { DynamicModalField, Form } from '#core/toolkit/editor/dynamicModal';
import type { Remcost } from '#database/rows';
import { type PackingColumns, pickPackingColumns } from '#records/items/packing/packList';
import { PackCounters } from '../packing/packCounters';

/** A line in a form. `xpad` are the millimetres by which a crate is larger than the item, in each dimension. */
export type ItemFormValues = Remcost & { xpad: string };
export type ItemField = DynamicModalField<ItemFormValues>;
export type ItemForm = Form<ItemFormValues>;

/**
 * What has to be remembered while the form of one or several lines is open, besides the values in its fields. Each
 * opening has its own session.
 */
export class EditSession {
  readonly packCounters = new PackCounters();
  /** The columns for which the user has chosen a value, even if it is the one that the form already showed. */
  readonly pickedColumns = new Set<keyof ItemFormValues>();
  /** The packing that the form shows. */
  packing: PackingColumns;
  /** The packing that was in the database when the form last read it. */
  storedPacking: PackingColumns;
  /**
   * The quantity and volume that the form had when the user counted the packing materials. The materials are adjusted
   * only to changes after that.
   */
  valuesAtCount: Partial<Pick<Remcost, 'rcest' | 'rccube'>> = {};
  /**
   * The volume that results from the dimensions in the form. It is kept here because the form may not have its field.
   */
  measuredVolume: Partial<Pick<Remcost, 'rccube'>> = {};

  constructor(
    /** The line as it was stored when the form was opened. Of several lines, it is the one that the form shows. */
    readonly line: Remcost,
    readonly ids: readonly number[] = [line.tableID],
  ) {
    this.packing = pickPackingColumns(line);
    this.storedPacking = this.packing;
  }
}
