import type { Remcost } from '#database/rows';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { isOfCount, materialTypes, priceFor, quantityColumns, reconciled } from '#records/items/materials/quantities';
import { withQuantity } from '#records/items/packing/figures';
import { varcheck } from '#values/varcheck';

type Cells = Readonly<Record<string, string>>;

/** One row: as it is on this device, as the office has it, and with what both have changed. */
export interface Versions<R = Cells> {
  own: R;
  theirs: R;
  both: R;
  /** The columns that were changed here. */
  edited: ReadonlySet<string>;
}

type Items = Versions<Remcost>;

const isMaterial = ({ rcinvent, rctype }: Remcost): boolean =>
  rcinvent !== 'Y' && materialTypes().split(',').includes(rctype);

const isSame = (one: Remcost, other: Remcost): boolean =>
  quantityColumns.every((column) => Number(one[column]) === Number(other[column]));

/** Somebody has entered it here: it isn't what the count costs. */
const isTypedPrice = (line: Remcost): boolean => varcheck.isNum(line.rcprice) && !isOfCount(line);

/** Of a material, what was taken out, used and returned hang together. */
const quantitiesOf = ({ own, theirs, both, edited }: Items): Partial<Remcost> =>
  isSame(both, own) || isSame(both, theirs) ? {} : reconciled(both, edited);

/** The office has priced the count that it knew. */
function ofMaterial(items: Items): Partial<Remcost> {
  const { own, theirs, both, edited } = items;
  const quantities = quantitiesOf(items);
  if (edited.has('rcprice') && isTypedPrice(own)) return quantities;
  const priced = theirs.rcprice === UNPRICED ? own : theirs;
  return { ...quantities, ...priceFor(priced, { ...both, ...quantities }) };
}

/** Volume, weights, insurance and packing of an inventory line grow with its pieces. */
function ofLine({ own, theirs, both, edited }: Items): Partial<Remcost> {
  const cells = (line: Remcost, isOwn: boolean) =>
    Object.entries(withQuantity(line, both.rcest)).filter(([column]) => edited.has(column) === isOwn);
  return Object.fromEntries([...cells(theirs, false), ...cells(own, true)]);
}

/** What follows from quantities that two phones have changed, or counted. */
export function followQuantities(versions: Versions, isCounted: boolean): Cells {
  const items = versions as object as Items;
  if (isMaterial(items.both)) return ofMaterial(items) as Cells;
  return isCounted && items.both.rcinvent === 'Y' ? (ofLine(items) as Cells) : {};
}
