import type { SectionName } from '#core/summary/summary';
import { type EntryWithKind, entryKindOf } from '#records/diary/entryKind';
import { isSettingOn } from '#session/codes';

/** The lists that a crew needs for this kind of work. */
export function sectionsForEntry(entry: EntryWithKind, isFineArt: boolean): SectionName[] {
  const kind = entryKindOf(entry);
  const takesGoods = /Pack|Unpack|Uplift|Load|Local|Office/.test(kind);
  const wanted: Record<SectionName, boolean> = {
    address: true,
    labour: true,
    vehicle: true,
    materials: /Carton|Ctn|Pack|Unpack/.test(kind),
    inventoryEst: takesGoods,
    inventoryAct: takesGoods || /Delivery|Unload/.test(kind) || isFineArt,
    diary: isFineArt || isSettingOn('ShowAllTasksInDiary'),
    charge: isSettingOn('ShowChargesInDiary'),
  };
  return (Object.keys(wanted) as SectionName[]).filter((name) => wanted[name]);
}
