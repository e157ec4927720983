import { parse } from './parse';
import { translate } from './syncTables';

/** Takes out of a received row what is no column of the map table it came under; codes and messages stay whole. */
export function checkFields<R extends object>(row: R, table: string): R {
  const columns = parse.map.tables[translate(table)];
  if (!columns) return row;
  for (const key of Object.keys(row)) {
    if (key !== 'tableID' && !Object.hasOwn(columns, key)) delete row[key as keyof R];
  }
  return row;
}
