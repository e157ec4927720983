import type { ReferenceData } from '#database/rows';
import { getBuffer, getBufferList, getParameter } from '#session/codes';
import type { JobRow } from '#session/rows';
import { batchesOf } from '#values/lists';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';

/** The volume is only set if it follows from cartons. */
export interface Packing {
  rcpacktype: string;
  rcpacktypelist: string;
  rcpackqty: string;
  rccube?: string;
  rccubetot?: string;
}

const notPacked: Packing = { rcpacktype: '', rcpacktypelist: '', rcpackqty: '' };

/** Whether each item can have only one packing material. */
export const isOneMaterialOnly = (): boolean => varcheck.match(getParameter('MultiplePack'), 'n');

function createSinglePacking({ cdefpack: materialName, cpackused: quantity }: Partial<ReferenceData>): Packing {
  const material = getBufferList('Packing').find(({ cshort }) => varcheck.match(cshort, materialName));
  if (!material) return notPacked;
  const rcpackqty = quantity && Number(quantity) > 0 ? quantity : '1';
  return { ...notPacked, rcpacktype: material.cdesc, rcpackqty };
}

/** For the size 2, "CTN,3,WRAP,2" becomes [["CTN", "3"], ["WRAP", "2"]]. */
export function splitIntoGroups(list: string, size: number): string[][] {
  const items = list.split(',').map((item) => item.trim());
  return batchesOf(items, size);
}

/**
 * The catalogue proposes the packing materials as a list such as "CTN,,2,WRAP,INT,0". It has three values for each
 * material:
 * - the code of the material,
 * - the type of job for which the material is used, or nothing for all jobs,
 * - the quantity. For 0, the quantity is calculated from the volume of the item.
 */
function createPackingFromList(proposal: string, jobType: string, itemVolume: string): Packing {
  let cartonVolume: string | undefined;
  const packs = splitIntoGroups(proposal, 3)
    .filter(([code, type]) => code && (!type || type === jobType))
    .map(([code = '', , proposedQuantity]) => {
      const material = getBuffer('Packing', code).record;
      const { cdesc: name, cmeters: volumeOfOne, cpackvolused: quantityPerVolume } = material;
      const isCarton = varcheck.match(material.ccarton, 'y');
      const dependsOnVolume = proposedQuantity === '0' && !isCarton;
      const neededQuantity = dependsOnVolume
        ? product(cartonVolume ?? itemVolume, quantityPerVolume, 2)
        : proposedQuantity;
      const quantity = neededQuantity && Number(neededQuantity) > 0 ? neededQuantity : '1';
      if (isCarton) cartonVolume = product(quantity, volumeOfOne, 2);
      return { code, quantity, text: `${name} (${quantity})` };
    });
  return {
    ...notPacked,
    rcpacktype: packs.map(({ text }) => text).join(','),
    rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
    ...(cartonVolume !== undefined && { rccube: cartonVolume, rccubetot: cartonVolume }),
  };
}

export function defaultPacking(catalogueEntry: Partial<ReferenceData>, job: JobRow, volume: string): Packing {
  if (isOneMaterialOnly()) return createSinglePacking(catalogueEntry);
  const { cpacktypelist: materials } = catalogueEntry;
  return materials ? createPackingFromList(materials, job.rtype, volume) : notPacked;
}
