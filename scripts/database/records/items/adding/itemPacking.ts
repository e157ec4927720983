import type { Code } from '#database/rows';
import { getBuffer, getBufferList, getParameter } from '#session/codes';
import type { RemovalRow } from '#session/rows';
import { batchesOf } from '#values/lists';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';

/** How a new item is packed. The volume is only given if it follows from the cartons. */
export interface Packing {
  rcpacktype: string;
  rcpacktypelist: string;
  rcpackqty: string;
  rccube?: string;
  rccubetot?: string;
}

const notPacked: Packing = { rcpacktype: '', rcpacktypelist: '', rcpackqty: '' };

/** Whether the office allows only one packing material for each item. */
export const isOneMaterialOnly = (): boolean => varcheck.match(getParameter('MultiplePack'), 'n');

/** Returns the only material that the catalogue proposes for an item. */
function createSinglePacking({ cdefpack: materialName, cpackused: quantity }: Partial<Code>): Packing {
  const material = getBufferList('Packing').find(({ cshort }) => varcheck.match(cshort, materialName));
  if (!material) return notPacked;
  const rcpackqty = quantity && Number(quantity) > 0 ? quantity : '1';
  return { ...notPacked, rcpacktype: material.cdesc, rcpackqty };
}

/** Splits a text at its commas into groups of `size` values: "CTN,3,WRAP,2" becomes [["CTN", "3"], ["WRAP", "2"]]. */
export function splitIntoGroups(list: string, size: number): string[][] {
  const items = list.split(',').map((item) => item.trim());
  return batchesOf(items, size);
}

/**
 * Returns the materials that the catalogue proposes for an item. Its list has three values for each material: the code,
 * the only type of job for which it is used (or nothing), and the quantity, such as "CTN,,2,WRAP,INT,0". A quantity of
 * 0 means as much as the item's volume needs. If there are cartons, the item gets their volume.
 */
function createPackingFromList(list: string, jobType: string, itemVolume: string): Packing {
  let cartonVolume: string | undefined;
  const packs = splitIntoGroups(list, 3)
    .filter(([code, type]) => code && (!type || type === jobType))
    .map(([code = '', , proposedQuantity]) => {
      const { cdesc, ccarton, cmeters, cpackvolused: quantityPerVolume } = getBuffer('Packing', code).record;
      const isCarton = varcheck.match(ccarton, 'y');
      const dependsOnVolume = proposedQuantity === '0' && !isCarton;
      const neededQuantity = dependsOnVolume
        ? product(cartonVolume ?? itemVolume, quantityPerVolume, 2)
        : proposedQuantity;
      const quantity = neededQuantity && Number(neededQuantity) > 0 ? neededQuantity : '1';
      if (isCarton) cartonVolume = product(quantity, cmeters, 2);
      return { code, quantity, text: `${cdesc} (${quantity})` };
    });
  return {
    ...notPacked,
    rcpacktype: packs.map(({ text }) => text).join(','),
    rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
    ...(cartonVolume !== undefined && { rccube: cartonVolume, rccubetot: cartonVolume }),
  };
}

/** Returns the packing that the catalogue proposes for an item of this volume. */
export function defaultPacking(catalogueEntry: Partial<Code>, job: RemovalRow, volume: string): Packing {
  if (isOneMaterialOnly()) return createSinglePacking(catalogueEntry);
  const { cpacktypelist: materials } = catalogueEntry;
  return materials ? createPackingFromList(materials, job.rtype, volume) : notPacked;
}
