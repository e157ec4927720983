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

/** For products, the catalogue has some values in columns whose names mean something else. */
const createProductSource = (product: Partial<ReferenceData>): ItemSource => ({
  ...product,
  // This column has the condition. A new item would take it for its packing materials.
  cpacktypelist: '',
  cmeters: Number(product.ccube) ? product.ccube : product.cmeters,
  rcclientref: product.ciso,
  rcitemmodel: product.cmodel,
  rcserial: product.cserial,
  rcitemfinish: product.cspecial, // the material, such as "Oak"
  rcitemcolour: product.ccolour,
  rcitemgroup: product.cgroup,
  rcitemsubgroup: product.cdiaryname,
  rcparent: product.ccode,
  rcpieces: product.cpieces,
  rcitemweight: preferredWeightUnit() === 'Kgs' ? product.ckgs : product.clbs,
});

const createProductRequest = (
  { cpacktypelist: condition }: Partial<ReferenceData>,
  defaults: InventoryAddWrapper,
): InventoryAddWrapper => ({ ...defaults, forceType: 'Object', condition });

export async function addProduct(writer: ItemWriter, product: Partial<ReferenceData>, defaults: InventoryAddWrapper) {
  const { ccode: productCode } = product;
  const existingItem = inventoryItems.all().find((item) => isProduct(item) && item.inid === productCode);
  if (existingItem) return { id: existingItem.tableID, isNew: false };
  const request = { ...createProductRequest(product, defaults), estAct: 'E', barcode: '' };
  const [newId] = await addInventoryItems(writer, [createProductSource(product)], request);
  return { id: newId, isNew: true };
}

/** The item gets the size that the product has in this job, because the user may have corrected it there. */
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

export async function editItemAndOfferSync(id: number, options?: { isNew?: boolean }): Promise<void> {
  const outcome = await currentVisit().throwIfEnded(itemActions.edit([id], options));
  const item = inventoryItems.get(id);
  const isProductSaved = outcome === 'saved' && item && isProduct(item);
  if (isProductSaved) await refreshJob();
}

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
