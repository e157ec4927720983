import type { Code, Diary } from '#database/rows';
import { splitNames } from './entryMerging';

/**
 * The columns of a diary entry that list its crew and its vehicles, and the columns of their codes with the listed
 * name.
 */
const resourceColumns = {
  Labour: { list: 'ddlabact', name: 'cshort' },
  Vehicle: { list: 'ddvehact', name: 'cnumber' },
} as const;

/**
 * Returns the change that adds people and vehicles to a diary entry. People find the entry in their own diary by these
 * names.
 */
export function addResourceNames(entry: Diary, resources: readonly Code[]) {
  const getExtendedList = (type: keyof typeof resourceColumns) => {
    const { list, name } = resourceColumns[type];
    const addedNames = resources.filter(({ ctype }) => ctype === type).map((resource) => resource[name]);
    return [...new Set([...splitNames(entry[list]), ...addedNames])].filter(Boolean).join(',');
  };
  return { tableID: entry.tableID, ddlabact: getExtendedList('Labour'), ddvehact: getExtendedList('Vehicle') };
}
