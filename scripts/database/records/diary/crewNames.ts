import type { DiaryEntry, ReferenceData } from '#database/rows';
import { splitNames } from './entryMerging';

/**
 * For people ("Labour") and vehicles, the column of a diary entry that lists them, and the column of their reference
 * data with the name that is listed.
 */
const resourceColumns = {
  Labour: { list: 'ddlabact', name: 'cshort' },
  Vehicle: { list: 'ddvehact', name: 'cnumber' },
} as const;

/**
 * Returns the change that adds people and vehicles to the crew of a diary entry. The entry then appears in the diaries
 * of these people. `resources` are the people and vehicles.
 */
export function addResourceNames(entry: DiaryEntry, resources: readonly ReferenceData[]) {
  const getExtendedList = (type: keyof typeof resourceColumns) => {
    const { list: listColumn, name: nameColumn } = resourceColumns[type];
    const addedNames = resources.filter(({ ctype }) => ctype === type).map((resource) => resource[nameColumn]);
    return [...new Set([...splitNames(entry[listColumn]), ...addedNames])].filter(Boolean).join(',');
  };
  return { tableID: entry.tableID, ddlabact: getExtendedList('Labour'), ddvehact: getExtendedList('Vehicle') };
}
