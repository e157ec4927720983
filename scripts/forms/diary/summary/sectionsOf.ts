import type { SectionName } from '#core/summary/summary';
import { type Kinded, visitKind } from '#records/diary/visitKind';
import { isYes } from '#session/codes';

/** The lists that a crew needs for this kind of work. */
export function sectionsOf(entry: Kinded, isFineArt: boolean): SectionName[] {
  const kind = visitKind(entry);
  const takesGoods = /Pack|Unpack|Uplift|Load|Local|Office/.test(kind);
  const wanted: Record<SectionName, boolean> = {
    address: true,
    labour: true,
    vehicle: true,
    materials: /Carton|Ctn|Pack|Unpack/.test(kind),
    inventoryEst: takesGoods,
    inventoryAct: takesGoods || /Delivery|Unload/.test(kind) || isFineArt,
    diary: isFineArt || isYes('ShowAllTasksInDiary'),
    charge: isYes('ShowChargesInDiary'),
  };
  return (Object.keys(wanted) as SectionName[]).filter((name) => wanted[name]);
}
