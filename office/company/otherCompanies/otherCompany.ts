import type { OfficeRow } from '../createRows';

type Tables = Record<string, OfficeRow[]>;

/**
 * Another company that the practice office can simulate. It has the data of the practice company with these changes.
 */
export interface OtherCompany {
  name: string;
  /** The values of its settings, by the name of the setting. */
  settings: OfficeRow;
  /** The values of its system parameters, such as units and the company's own words. */
  parameters: OfficeRow;
  /** The codes that it changes or adds. A code is changed if `ctype` and `ccode` are the same. */
  codes?: OfficeRow[];
  /** Whether the company doesn't have this code of the practice company. */
  isOmitted?: (code: OfficeRow) => boolean;
  /** The rows of other tables that it changes or adds. The first column of each row is its key. */
  rows?: Tables;
  /** Whether it sends "0.00", "00:00" or "  /  /  " for values that nobody has entered. */
  hasZerosForEmpty?: boolean;
  /** Converts any row of the practice company, for example to other units. */
  convertRow?: (row: OfficeRow) => OfficeRow;
}

/** Returns a code for each value. `valueColumn` is the column in which codes of this type have their value. */
const createValueCodes = (ctype: string, valueColumn: string, values: OfficeRow): OfficeRow[] =>
  Object.entries(values).map(([ccode, value]) => ({ ctype, ccode, [valueColumn]: value }));

/**
 * Applies changes to the rows of a table. A change is merged into the row with the same values in the key columns, or
 * added as a new row if there is none. Without `keyColumns`, the first column of each change is its key.
 */
function applyChanges(rows: OfficeRow[], changes: OfficeRow[], keyColumns?: string[]): OfficeRow[] {
  const result = [...rows];
  changes.forEach((change, changeIndex) => {
    const columns = keyColumns ?? Object.keys(change).slice(0, 1);
    const rowIndex = result.findIndex((row) => columns.every((column) => row[column] === change[column]));
    if (rowIndex >= 0) result[rowIndex] = { ...result[rowIndex], ...change };
    else result.push({ ...(keyColumns && { rowid: String(90_001 + changeIndex) }), ...change });
  });
  return result;
}

/** Returns the tables of another company, made from those of the practice company. */
export function applyOtherCompany(practiceCompany: Tables, otherCompany: OtherCompany): Tables {
  const { codes = [], isOmitted = () => false, rows = {}, convertRow = (row) => row } = otherCompany;
  const settings = createValueCodes('Setting', 'ckeyaction', otherCompany.settings);
  const parameters = createValueCodes('SysParam', 'cvalue', otherCompany.parameters);
  const tables = Object.entries(practiceCompany).map(([table, practiceRows]): [string, OfficeRow[]] => [
    table,
    applyChanges(practiceRows.map(convertRow), rows[table] ?? []),
  ]);
  const { Code = [], ...otherTables } = Object.fromEntries(tables);
  const remainingCodes = Code.filter((code) => !isOmitted(code));
  return {
    Code: applyChanges(remainingCodes, [...settings, ...parameters, ...codes], ['ctype', 'ccode']),
    ...otherTables,
  };
}
