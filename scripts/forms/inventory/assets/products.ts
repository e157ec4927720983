import { currentVisit } from '#core/view/pages/visit';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import type { InventoryAddWrapper, ItemSource } from '#records/items/adding/itemRequest';
import { preferredWeightUnit } from '#session/formats/measures';
import { addLines, createCopySource, getNewLineDefaults } from '../adding/addLines';
import { itemActions } from '../items/itemActions';
import { refreshJob } from '../job/refresh';
import { activateLine } from '../list/activeLine';
import { isProduct } from '../state/line';
import { inventoryLines } from '../state/lines';
import type { LineWriter } from '../state/writer';

/**
 * Returns the source for a line of asset management from a product of the catalogue. The catalogue keeps the values of
 * products in columns that were named for other kinds of codes. For example, `ciso` holds the client's reference.
 */
const createProductSource = (product: Partial<Code>): ItemSource => ({
  ...product,
  // For products, this column holds the condition. Leave it out, because new lines take it for their packing.
  cpacktypelist: '',
  cmeters: Number(product.ccube) ? product.ccube : product.cmeters,
  rcclientref: product.ciso,
  rcitemmodel: product.cmodel,
  rcserial: product.cserial,
  rcitemfinish: product.cspecial,
  rcitemcolour: product.ccolour,
  rcitemgroup: product.cgroup,
  rcitemsubgroup: product.cdiaryname,
  rcparent: product.ccode,
  rcpieces: product.cpieces,
  rcitemweight: preferredWeightUnit() === 'Kgs' ? product.ckgs : product.clbs,
});

const createProductRequest = (
  { cpacktypelist: condition }: Partial<Code>,
  defaults: InventoryAddWrapper,
): InventoryAddWrapper => ({ ...defaults, forceType: 'Object', condition });

/** Adds a product of the catalogue to an asset job. If the job already has it, returns the ID of the existing line. */
export async function addProduct(writer: LineWriter, product: Partial<Code>, defaults: InventoryAddWrapper) {
  const existingLine = inventoryLines.all().find((line) => isProduct(line) && line.inid === product.ccode);
  if (existingLine) return { id: existingLine.tableID, isNew: false };
  const request = { ...createProductRequest(product, defaults), estAct: 'E', barcode: '' };
  return { id: (await addLines(writer, [createProductSource(product)], request))[0], isNew: true };
}

/**
 * Adds an item with this barcode to the product of a line, and returns the ID of the new line. The item gets its size
 * from the line, because the user may have changed it there.
 */
export async function addProductItem(productLineId: number, barcode: string): Promise<number | undefined> {
  const defaults = getNewLineDefaults();
  const line = inventoryLines.get(productLineId);
  const [product] = await code.getByCode('Object', line?.inid ?? '');
  if (!line || !product) return undefined;
  const sizes = { cheight: line.rcheight, cwidth: line.rcwidth, cdepth: line.rcdepth, ccube: line.rccube };
  const sizedProduct = { ...product, ...sizes };
  const request = { ...createProductRequest(sizedProduct, defaults), barcode };
  return (await inventoryLines.write((writer) => addLines(writer, [createProductSource(sizedProduct)], request)))[0];
}

/**
 * Opens the form of a line. If it is a product, then offers to send the job to the office, because items can be added
 * to a new product only when the office knows it.
 */
export async function editLine(id: number, options?: { isNew?: boolean }): Promise<void> {
  const outcome = await currentVisit().throwIfEnded(itemActions.edit([id], options));
  const line = inventoryLines.get(id);
  if (outcome === 'saved' && line && isProduct(line)) await refreshJob();
}

/** Adds a copy of a product as a new product, and opens its form. */
export async function copyProduct(id: number): Promise<void> {
  const copyId = await inventoryLines.write(async (writer) => {
    const [stored] = await writer.read([id]);
    if (!stored) return undefined;
    const source = createCopySource({ ...stored, rcparent: '', inid: '', rcnewproduct: 'Y' });
    return (await addLines(writer, [source], { rp: stored.rpidnumber, barcode: '' }))[0];
  });
  if (!copyId) return;
  activateLine(copyId);
  await editLine(copyId, { isNew: true });
}
