import type { Remcost } from '#database/rows';
import { memberOf } from '#records/diary/crewNames';
import { diary } from '#records/diary/diary';
import { isOfDay } from '#records/items/crewLines';
import { crewOf } from './lines';

/** Whose last line on an action was deleted is no longer one of its crew. A line of another day says nothing of that. */
export async function takeOff(line: Remcost): Promise<void> {
  const member = await memberOf(line);
  if (!member?.names.includes(member.name) || !isOfDay(line, member.action)) return;
  const { action, rctype, list, name, names } = member;
  if ((await crewOf(action, rctype)).some(({ inid }) => inid === line.inid)) return;
  await diary.save({ tableID: action.tableID, [list]: names.filter((one) => one !== name).join(',') });
}
