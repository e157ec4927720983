import type { Code } from '#database/rows';
import { getBuffer, getBufferList, getParameter } from '#session/codes';
import type { RemovalRow } from '#session/rows';
import { batchesOf } from '#values/lists';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';

/** How a line is packed. The volume is there when it follows from the cartons. */
export interface Packing {
  rcpacktype: string;
  rcpacktypelist: string;
  rcpackqty: string;
  rccube?: string;
  rccubetot?: string;
}

const unpacked: Packing = { rcpacktype: '', rcpacktypelist: '', rcpackqty: '' };

/** Whether the office packs an item in one kind of material only. */
export const isOneMaterialOnly = (): boolean => varcheck.match(getParameter('MultiplePack'), 'n');

function onePack({ cdefpack, cpackused }: Partial<Code>): Packing {
  const pack = getBufferList('Packing').find(({ cshort }) => varcheck.match(cshort, cdefpack));
  if (!pack) return unpacked;
  const quantity = cpackused && Number(cpackused) > 0 ? cpackused : '1';
  return { ...unpacked, rcpacktype: pack.cdesc, rcpackqty: quantity };
}

/** Splits a list at its commas into groups of so many items. */
export function splitIntoGroups(list: string, size: number): string[][] {
  const items = list.split(',').map((item) => item.trim());
  return batchesOf(items, size);
}

/** Cartons give the item its volume; "0" of any other material means as much as that volume takes. */
function manyPacks(list: string, jobType: string, volume: string): Packing {
  let cube: string | undefined;
  const packs = splitIntoGroups(list, 3)
    .filter(([code, type]) => code && (!type || type === jobType))
    .map(([code = '', , asked]) => {
      const { cdesc, ccarton, cmeters, cpackvolused } = getBuffer('Packing', code).record;
      const isCarton = varcheck.match(ccarton, 'y');
      const amount = asked === '0' && !isCarton ? product(cube ?? volume, cpackvolused, 2) : asked;
      const quantity = amount && Number(amount) > 0 ? amount : '1';
      if (isCarton) cube = product(quantity, cmeters, 2);
      return { code, quantity, text: `${cdesc} (${quantity})` };
    });
  return {
    ...unpacked,
    rcpacktype: packs.map(({ text }) => text).join(','),
    rcpacktypelist: packs.map(({ code, quantity }) => `${code},${quantity}`).join(','),
    ...(cube !== undefined && { rccube: cube, rccubetot: cube }),
  };
}

/** The packing that the catalogue proposes for an item of this volume. */
export function defaultPacking(entry: Partial<Code>, job: RemovalRow, volume: string): Packing {
  if (isOneMaterialOnly()) return onePack(entry);
  return entry.cpacktypelist ? manyPacks(entry.cpacktypelist, job.rtype, volume) : unpacked;
}
