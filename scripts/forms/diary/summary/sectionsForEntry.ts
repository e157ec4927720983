import type { SectionName } from '#core/summary/summary';
import { type EntryWithKind, entryKindOf } from '#records/diary/entryKind';
import { isSettingOn } from '#session/codes';

export function sectionsForDiaryEntry(entry: EntryWithKind, isFineArt: boolean): SectionName[] {
  const kind = entryKindOf(entry);
  const needsInventory = /Pack|Unpack|Uplift|Load|Local|Office/.test(kind);
  const isVisible: Record<SectionName, boolean> = {
    address: true,
    labour: true,
    vehicle: true,
    materials: /Carton|Ctn|Pack|Unpack/.test(kind),
    inventoryEst: needsInventory,
    inventoryAct: needsInventory || /Delivery|Unload/.test(kind) || isFineArt,
    diary: isFineArt || isSettingOn('ShowAllTasksInDiary'),
    charge: isSettingOn('ShowChargesInDiary'),
  };
  return (Object.keys(isVisible) as SectionName[]).filter((name) => isVisible[name]);
}
