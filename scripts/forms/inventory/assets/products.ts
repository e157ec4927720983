import { currentVisit } from '#core/view/pages/visit';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import type { InventoryAddWrapper, ItemSource } from '#records/items/adding/itemRequest';
import { preferredWeightUnit } from '#session/formats/measures';
import { addInventoryItems, createCopySource, getNewItemDefaults } from '../adding/addLines';
import { itemActions } from '../items/itemActions';
import { refreshJob } from '../job/refresh';
import { activateItem } from '../list/activeLine';
import { isProduct } from '../state/line';
import { inventoryItems } from '../state/lines';
import type { ItemWriter } from '../state/writer';

/**
 * Returns the values for a new inventory item from a product of the client's catalogue, such as "Office chair". The
 * catalogue stores some values in columns whose names mean something else.
 */
const createProductSource = (product: Partial<ReferenceData>): ItemSource => ({
  ...product,
  // For products, this column has the condition. Clear it, because a new item would take it for its packing materials.
  cpacktypelist: '',
  cmeters: Number(product.ccube) ? product.ccube : product.cmeters, // the volume
  rcclientref: product.ciso, // the client's own reference
  rcitemmodel: product.cmodel,
  rcserial: product.cserial,
  rcitemfinish: product.cspecial, // the material, such as "Oak"
  rcitemcolour: product.ccolour,
  rcitemgroup: product.cgroup,
  rcitemsubgroup: product.cdiaryname,
  rcparent: product.ccode, // the product to which the item belongs
  rcpieces: product.cpieces,
  rcitemweight: preferredWeightUnit() === 'Kgs' ? product.ckgs : product.clbs,
});

/** Returns the options with which a product, or an item of a product, is added to the inventory. */
const createProductRequest = (
  { cpacktypelist: condition }: Partial<ReferenceData>,
  defaults: InventoryAddWrapper,
): InventoryAddWrapper => ({ ...defaults, forceType: 'Object', condition });

/** Adds a product of the catalogue to an asset job. If the job already has it, returns its row ID. */
export async function addProduct(writer: ItemWriter, product: Partial<ReferenceData>, defaults: InventoryAddWrapper) {
  const { ccode: productCode } = product;
  const existingItem = inventoryItems.all().find((item) => isProduct(item) && item.inid === productCode);
  if (existingItem) return { id: existingItem.tableID, isNew: false };
  const request = { ...createProductRequest(product, defaults), estAct: 'E', barcode: '' };
  const [newId] = await addInventoryItems(writer, [createProductSource(product)], request);
  return { id: newId, isNew: true };
}

/**
 * Adds an item with this barcode to a product, such as a single chair to "Office chair". Returns the row ID of the
 * item. It gets the size that the product has in this job, because the user may have corrected it there.
 */
export async function addProductItem(productItemId: number, barcode: string): Promise<number | undefined> {
  const defaults = getNewItemDefaults();
  const productInJob = inventoryItems.get(productItemId);
  const productCode = productInJob?.inid ?? '';
  const [catalogueProduct] = await code.getByCode('Object', productCode);
  if (!productInJob || !catalogueProduct) return undefined;
  const { rcheight: height, rcwidth: width, rcdepth: length, rccube: volume } = productInJob;
  const product = { ...catalogueProduct, cheight: height, cwidth: width, cdepth: length, ccube: volume };
  const request = { ...createProductRequest(product, defaults), barcode };
  const addItem = (writer: ItemWriter) => addInventoryItems(writer, [createProductSource(product)], request);
  const [newId] = await inventoryItems.write(addItem);
  return newId;
}

/**
 * Opens the form in which the user edits an inventory item. After a product of asset management was saved, offers to
 * synchronise the job. Items can be added to a new product only when the server has given it a key.
 */
export async function editItemAndOfferSync(id: number, options?: { isNew?: boolean }): Promise<void> {
  const outcome = await currentVisit().throwIfEnded(itemActions.edit([id], options));
  const item = inventoryItems.get(id);
  const isProductSaved = outcome === 'saved' && item && isProduct(item);
  if (isProductSaved) await refreshJob();
}

/** Adds a copy of a product to the inventory as a new product, and opens its form. */
export async function copyProduct(id: number): Promise<void> {
  const copyId = await inventoryItems.write(async (writer) => {
    const [stored] = await writer.read([id]);
    if (!stored) return undefined;
    const { rpidnumber: jobNumber } = stored;
    // The copy gets no product code (`rcparent` and `inid`), because the client's catalogue doesn't have it yet.
    const source = createCopySource({ ...stored, rcparent: '', inid: '', rcnewproduct: 'Y' });
    const [newId] = await addInventoryItems(writer, [source], { rp: jobNumber, barcode: '' });
    return newId;
  });
  if (!copyId) return;
  activateItem(copyId);
  await editItemAndOfferSync(copyId, { isNew: true });
}
