import type { Code, Diary, Remcost } from '#database/rows';
import { isKey } from '#values/varcheck';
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

/** Where the action of a line names its crew member or vehicle; nothing for a line that is neither's. */
export async function memberOf({ ddid, rctype, inid }: Remcost) {
  if (!(rctype === 'Labour' || rctype === 'Vehicle') || !isKey(ddid)) return undefined;
  const [[action], codes] = await Promise.all([diary.get({ mid: ddid }), code.getByType(rctype)]);
  const resource = codes.find(({ ccode }) => ccode === inid);
  const { list, name } = lists[rctype];
  return action && resource && { action, resource, rctype, list, name: resource[name], names: namesIn(action[list]) };
}

/** Whose line a colleague had deleted, and the user has kept, is one of the crew again. */
export async function putBack(line: Remcost): Promise<void> {
  const member = await memberOf(line);
  if (member && !member.names.includes(member.name)) await diary.save(withResources(member.action, [member.resource]));
}
