import type { Code, Diary, Remcost } from '#database/rows';
import { code } from '../codes/code';
import { diary } from './diary';
import { namesIn } from './entryJoins';

/** An action names its crew and its vehicles itself: by these names people find it in their own diary. */
export const lists = {
  Labour: { list: 'ddlabact', name: 'cshort' },
  Vehicle: { list: 'ddvehact', name: 'cnumber' },
} as const;

export function withResources(action: Diary, picks: readonly Code[]) {
  const appended = (type: keyof typeof lists) => {
    const { list, name } = lists[type];
    const added = picks.filter(({ ctype }) => ctype === type).map((pick) => pick[name]);
    return [...new Set([...namesIn(action[list]), ...added])].filter(Boolean).join(',');
  };
  return { tableID: action.tableID, ddlabact: appended('Labour'), ddvehact: appended('Vehicle') };
}

export const isCrew = (rctype: string): rctype is keyof typeof lists => Object.hasOwn(lists, rctype);

/** Whose line a colleague had deleted, and the user has kept, is one of the crew again. */
export async function putBack({ ddid, rctype, inid }: Remcost): Promise<void> {
  if (!isCrew(rctype) || ['', '0'].includes(ddid)) return;
  const [[action], codes] = await Promise.all([diary.get({ mid: ddid }), code.getByType(rctype)]);
  const resource = codes.find(({ ccode }) => ccode === inid);
  const { list, name } = lists[rctype];
  if (action && resource && !namesIn(action[list]).includes(resource[name]))
    await diary.save(withResources(action, [resource]));
}
