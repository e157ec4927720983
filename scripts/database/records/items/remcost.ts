import type { Value } from '../base/filter';
import { add } from './adding/addItems';
import { checkBarcode, checkrcno } from './adding/itemDuplicates';
import { nextNumber } from './adding/itemNumbers';
import type { InventoryAddWrapper } from './adding/itemRequest';
import { getCratePadding, preSave } from './adding/itemSave';
import { checked, mark } from './checks/checkMarks';
import { deleteCheckType, getCheckTypes, isCheckOfOthers, nameChecks } from './checks/checkTypes';
import { finishTask, forgetTask, tasks, updateTask } from './dailyTasks';
import { checkRecalc, dayActions } from './materials/materials';
import { offered } from './remcost.offered';
import { type ItemFilter, remcostTable } from './remcostTable';

/** One record asks for items, and for new ones. */
type ItemWrapper = ItemFilter & InventoryAddWrapper;

/** Everything a job or a working day consists of: inventory, materials, labour, vehicles, objects, tasks of the menus. */
export const remcost = {
  ...remcostTable,
  /** The lines of the crew who drive a vehicle, by the vehicle line's `rcid`. */
  getByApplyid: (id: Value) => remcostTable.get([{ name: 'rcapplyid', op: 'key', val: id }]),
  getType: (type: string) => remcostTable.get({ type }),
  wrapper: (given?: ItemWrapper, defaults?: ItemWrapper): ItemWrapper => ({ ...defaults, ...given }),
  add,
  nextNumber,
  preSave,
  getCratePadding,
  checkrcno,
  checkBarcode,
  checked,
  mark,
  getCheckTypes,
  nameChecks,
  deleteCheckType,
  isCheckOfOthers,
  tasks,
  updateTask,
  finishTask,
  forgetTask,
  checkRecalc,
  dayActions,
  ...offered,
};
