import type { DynamicModalField, Form } from '#core/toolkit/editor/dynamicModal';
import type { Remcost } from '#database/rows';
import { type PackingColumns, pickPackingColumns } from '#records/items/packing/packList';
import { PackCounters } from '../packing/packCounters';

/** A line in a form, with the millimetres that a crate adds to each of its dimensions. */
export type Item = Remcost & { xpad: string };
export type ItemField = DynamicModalField<Item>;
export type ItemForm = Form<Item>;

/** One opening of the editor. All that it writes goes to its own lines. */
export class EditSession {
  readonly packCounters = new PackCounters();
  /** The columns for which the user has picked something, be it what the form showed already. */
  readonly pickedColumns = new Set<keyof Item>();
  /** What the form's packing field stands for. */
  packing: PackingColumns;
  /** The packing as it was stored when the form last read it. */
  storedPacking: PackingColumns;
  /** What stood in the form when the materials were counted: they follow only later changes. */
  valuesAtCount: Partial<Pick<Remcost, 'rcest' | 'rccube'>> = {};
  /** The volume that the typed dimensions give: the form may have no field for it. */
  measuredVolume: Partial<Pick<Remcost, 'rccube'>> = {};

  constructor(
    /** As it was stored at the opening; of several lines, the one that the form shows. */
    readonly line: Remcost,
    readonly ids: readonly number[] = [line.tableID],
  ) {
    this.packing = pickPackingColumns(line);
    this.storedPacking = this.packing;
  }
}
