import type { Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { isCrew, lists } from '#records/diary/crewNames';
import { diary } from '#records/diary/diary';
import { namesIn } from '#records/diary/entryJoins';
import { isOfDay } from '#records/items/crewLines';
import { crewOf } from './lines';

/** Whose last line on an action was deleted is no longer one of its crew. A line of another day says nothing of that. */
export async function takeOff(line: Remcost): Promise<void> {
  const { ddid, rctype, inid } = line;
  if (!isCrew(rctype) || ['', '0'].includes(ddid)) return;
  const { list, name } = lists[rctype];
  const [[action], codes] = await Promise.all([diary.get({ mid: ddid }), code.getByType(rctype)]);
  const resource = codes.find(({ ccode }) => ccode === inid);
  if (!action || !resource || !isOfDay(line, action)) return;
  if ((await crewOf(action, rctype)).some((other) => other.inid === inid)) return;
  const left = namesIn(action[list]).filter((one) => one !== resource[name]);
  if (left.length === namesIn(action[list]).length) return;
  await diary.save({ tableID: action.tableID, [list]: left.join(',') });
}
