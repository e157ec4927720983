import type { OfficeRow } from '../createRows';

type Tables = Record<string, OfficeRow[]>;

/** A company of another trade: what it does otherwise than the practice company. All that isn't named is as there. */
export interface OtherCompany {
  name: string;
  settings: OfficeRow;
  /** Units, words and what else holds for the whole company. */
  parameters: OfficeRow;
  /** Codes that it changes or adds, by `ctype` and `ccode`. */
  codes?: OfficeRow[];
  /** Codes of the practice company that it hasn't got. */
  isOmitted?: (code: OfficeRow) => boolean;
  /** Rows of other tables that it changes or adds; each begins with its key. */
  rows?: Tables;
  /** Its tables know no empty cell: it answers "0.00", "00:00" or "  /  /  " for what nobody has entered. */
  hasZerosForEmpty?: boolean;
  /** Figures as it keeps them, of any row. */
  convertRow?: (row: OfficeRow) => OfficeRow;
}

const values = (ctype: string, column: string, cells: OfficeRow): OfficeRow[] =>
  Object.entries(cells).map(([ccode, value]) => ({ ctype, ccode, [column]: value }));

/** Each change goes into the row with the same keys, or is a row of its own. */
function withChanges(rows: OfficeRow[], changes: OfficeRow[], keys?: string[]): OfficeRow[] {
  const changed = [...rows];
  changes.forEach((change, number) => {
    const isMeant = (row: OfficeRow) =>
      (keys ?? Object.keys(change).slice(0, 1)).every((key) => row[key] === change[key]);
    const place = changed.findIndex(isMeant);
    if (place < 0) changed.push({ ...(keys && { rowid: String(90_001 + number) }), ...change });
    else changed[place] = { ...changed[place], ...change };
  });
  return changed;
}

/** The practice company's tables as another company has them. */
export function applyOtherCompany(sample: Tables, other: OtherCompany): Tables {
  const { codes = [], isOmitted = () => false, rows = {}, convertRow = (row) => row } = other;
  const settings = values('Setting', 'ckeyaction', other.settings);
  const parameters = values('SysParam', 'cvalue', other.parameters);
  const tables = Object.entries(sample).map(([table, own]): [string, OfficeRow[]] => [
    table,
    withChanges(own.map(convertRow), rows[table] ?? []),
  ]);
  const { Code = [], ...others } = Object.fromEntries(tables);
  const kept = Code.filter((code) => !isOmitted(code));
  return { Code: withChanges(kept, [...settings, ...parameters, ...codes], ['ctype', 'ccode']), ...others };
}
