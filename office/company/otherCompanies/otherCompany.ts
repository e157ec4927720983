import type { OfficeRow } from '../createRows';

type Tables = Record<string, OfficeRow[]>;

/** The company has the data of the practice company, with these changes. */
export interface OtherCompany {
  name: string;
  settings: OfficeRow;
  parameters: OfficeRow;
  /** A code changes the one with the same `ctype` and `ccode`, or is added. */
  codes?: OfficeRow[];
  isOmitted?: (code: OfficeRow) => boolean;
  /** Changed or added rows of other tables. The first column of each row is its key. */
  rows?: Tables;
  /** Whether it sends "0.00", "00:00" or "  /  /  " for values that nobody has entered. */
  hasZerosForEmpty?: boolean;
  convertRow?: (row: OfficeRow) => OfficeRow;
}

const createValueCodes = (ctype: string, valueColumn: string, values: OfficeRow): OfficeRow[] =>
  Object.entries(values).map(([ccode, value]) => ({ ctype, ccode, [valueColumn]: value }));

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
