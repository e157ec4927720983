import type { Code, Diary } from '#database/rows';
import { splitNames } from './entryMerging';

/** An action names its crew and its vehicles itself: by these names people find it in their own diary. */
const crewColumns = {
  Labour: { list: 'ddlabact', name: 'cshort' },
  Vehicle: { list: 'ddvehact', name: 'cnumber' },
} as const;

export function addResourceNames(action: Diary, picks: readonly Code[]) {
  const appended = (type: keyof typeof crewColumns) => {
    const { list, name } = crewColumns[type];
    const added = picks.filter(({ ctype }) => ctype === type).map((pick) => pick[name]);
    return [...new Set([...splitNames(action[list]), ...added])].filter(Boolean).join(',');
  };
  return { tableID: action.tableID, ddlabact: appended('Labour'), ddvehact: appended('Vehicle') };
}
