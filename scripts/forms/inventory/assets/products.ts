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
import { lines } from '../state/lines';
import type { LineWriter } from '../state/writer';

/** The office keeps what it knows of a product in columns that were named for other things. */
const sourceOf = (product: Partial<Code>): ItemSource => ({
  ...product,
  // Its condition, which would be read as its packing.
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

const requestFor = ({ cpacktypelist }: Partial<Code>, here: InventoryAddWrapper): InventoryAddWrapper => ({
  ...here,
  forceType: 'Object',
  condition: cpacktypelist,
});

/** A job has each product once. */
export async function addProduct(writer: LineWriter, product: Partial<Code>, here: InventoryAddWrapper) {
  const known = lines.all().find((line) => isProduct(line) && line.inid === product.ccode);
  if (known) return { id: known.tableID, isNew: false };
  const request = { ...requestFor(product, here), estAct: 'E', barcode: '' };
  return { id: (await addLines(writer, [sourceOf(product)], request))[0], isNew: true };
}

/** Adds a labelled item of the product on this line, with the line's size. Answers its row id. */
export async function addProductItem(id: number, barcode: string): Promise<number | undefined> {
  const [here, line] = [getNewLineDefaults(), lines.get(id)];
  const [product] = await code.getByCode('Object', line?.inid ?? '');
  if (!line || !product) return undefined;
  const sized = { ...product, cheight: line.rcheight, cwidth: line.rcwidth, cdepth: line.rcdepth, ccube: line.rccube };
  const request = { ...requestFor(sized, here), barcode };
  return (await lines.write((writer) => addLines(writer, [sourceOf(sized)], request)))[0];
}

/** Opens a line's editor. The office has to hear of a changed product before items can be labelled with it. */
export async function editLine(id: number, options?: { isNew?: boolean }): Promise<void> {
  const answer = await currentVisit().throwIfEnded(itemActions.edit([id], options));
  const line = lines.get(id);
  if (answer === 'saved' && line && isProduct(line)) await refreshJob();
}

export async function copyProduct(id: number): Promise<void> {
  const copy = await lines.write(async (writer) => {
    const [stored] = await writer.read([id]);
    if (!stored) return undefined;
    const source = createCopySource({ ...stored, rcparent: '', inid: '', rcnewproduct: 'Y' });
    return (await addLines(writer, [source], { rp: stored.rpidnumber, barcode: '' }))[0];
  });
  if (!copy) return;
  activateLine(copy);
  await editLine(copy, { isNew: true });
}
