import type { Code, Diary, Remcost } from '#database/rows';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { namesIn, noteBefore } from '#records/diary/sharedCells';
import { crewOf, isOfDay } from './lines';

/** An action names its crew and its vehicles itself: by these names people find it in their own diary. */
const lists = {
  Labour: { list: 'ddlabact', name: 'cshort' },
  Vehicle: { list: 'ddvehact', name: 'cnumber' },
} as const;

export async function withResources(action: Diary, picks: readonly Code[]) {
  await noteBefore([action], ['ddlabact', 'ddvehact']);
  const appended = (type: keyof typeof lists) => {
    const { list, name } = lists[type];
    const added = picks.filter(({ ctype }) => ctype === type).map((pick) => pick[name]);
    return [...new Set([...namesIn(action[list]), ...added])].filter(Boolean).join(',');
  };
  return { tableID: action.tableID, ddlabact: appended('Labour'), ddvehact: appended('Vehicle') };
}

const isCrew = (rctype: string): rctype is keyof typeof lists => Object.hasOwn(lists, rctype);

/** Whose line a colleague had deleted, and the user has kept, is one of the crew again. */
export async function putBack({ ddid, rctype, inid }: Remcost): Promise<void> {
  if (!isCrew(rctype) || ['', '0'].includes(ddid)) return;
  const [[action], codes] = await Promise.all([diary.get({ mid: ddid }), code.getByType(rctype)]);
  const resource = codes.find(({ ccode }) => ccode === inid);
  if (action && resource) await diary.save(await withResources(action, [resource]));
}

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
  await noteBefore([action], [list]);
  await diary.save({ tableID: action.tableID, [list]: left.join(',') });
}
