/*
 * Puts an office's own texts for "nothing entered", such as `0.00` or `00:00`, where a row has an
 * empty text or lacks the column. The list of texts and columns is turned round once, at load,
 * into one row of such texts per table, and `fillEmptyValues` then lays each given row over the
 * one for its table. It builds new rows and leaves the given ones unchanged.
 */
import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';

/**
 * Some offices send other texts than an empty one for a value that nobody has entered. These are the texts for each
 * table, with their columns.
 */
const columnsByEmptyText: Record<string, Record<string, string>> = {
  Remcost: {
    '0': 'inid',
    '0.00': 'rcest rcact rcextra rcestrate rcactrate rceach rcestcost rcactcost rcbreaks',
    '00:00': 'rcstart rcfinish',
    '  /  /  ': 'rcdate',
    '1900-01-01': 'rcdateiso',
  },
  Reminvent: {
    '0': 'inid',
    '0.00':
      'rcest rcact rccube rccubetot rcinsvalue rcpackcube rcpackqty rcheight rcwidth rcdepth rckgs rclbs rckgstotal rclbstotal',
    '00:00': 'rcmarktime1 rcmarktime2 rcmarktime3',
    '00/00/0000': 'rcdate rclocdate rcmarkdate1 rcmarkdate2 rcmarkdate3',
    '0000-00-00': 'rcdateiso rclocdateISO rcmarkdate1iso rcmarkdate2iso rcmarkdate3iso',
  },
  Diary: {
    '0.00': 'ddhours ddhoursest ddhoursact ddbreak ddlabest ddvehest',
    '00:00': 'ddonsite ddtime ddfinish',
    '  /  /  ': 'dddate',
    '1900-01-01': 'dddateiso',
  },
  Removal: {
    '0.00': 'rmeters rixpackages rkgs rlbs',
    '00:00': 'rsmtime',
    '30/12/99': 'rdtpacking rdtuplift rdtdelivery',
    '1900-01-01': 'rdtupliftiso rsmestmoveiso',
  },
  Custinvd: { '0': 'cidtaxrate', '0.00': 'cidratetax cidtax' },
  Costs: { '0.00': 'costspricetaxrate costspriceratetax costspricetax' },
  Code: { '0.00': 'ccube cpackused' },
};

/** For example, returns `{ rcest: '0.00', rcdate: '  /  /  ' }`. */
const createEmptyRow = (columnsByText: Record<string, string>): OfficeRow =>
  Object.fromEntries(
    Object.entries(columnsByText).flatMap(([emptyText, columns]) =>
      columns.split(' ').map((column) => [column, emptyText] as const),
    ),
  );

const emptyRows: Record<string, OfficeRow> = Object.fromEntries(
  Object.entries(columnsByEmptyText).map(([table, columnsByText]) => [table, createEmptyRow(columnsByText)]),
);

/** These offices also leave out the time zone of `lastupdated`: "2025-03-30 08:15:00", not "2025-03-30T08:15:00Z". */
export const fillEmptyValues = (tables: Partial<RowsByTable>): Partial<RowsByTable> =>
  Object.fromEntries(
    Object.entries(tables).map(([table, rows = []]) => [
      table,
      rows.map((row) => {
        // Only the exact empty text counts as not entered. A `0` or a blank is a value and wins
        // over the text for the column.
        const enteredValues = Object.fromEntries(Object.entries(row).filter(([, value]) => value !== ''));
        const lastupdated = row.lastupdated?.replace('T', ' ').replace('Z', '');
        // The order decides. For `Code`, `{ ccube: '', cpackused: '2' }` becomes `{ ccube: '0.00',
        // cpackused: '2' }`. Starting with `row` keeps empty columns that have no text here, and
        // an empty or absent `lastupdated` adds nothing.
        return { ...row, ...emptyRows[table], ...enteredValues, ...(lastupdated && { lastupdated }) };
      }),
    ]),
  );
