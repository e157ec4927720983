import type { RowsByTable } from './company/company';
import type { OfficeRow } from './company/createRows';

/** By what an office's tables have where nothing was entered. */
const empty: Record<string, Record<string, string>> = {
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

const zeros: Record<string, OfficeRow> = Object.fromEntries(
  Object.entries(empty).map(([table, columns]) => [
    table,
    Object.fromEntries(
      Object.entries(columns).flatMap(([zero, names]) => names.split(' ').map((name) => [name, zero] as const)),
    ),
  ]),
);

/** The answer of an office whose tables know no empty cell, and no zone of a time. */
export const fillEmptyValues = (tables: Partial<RowsByTable>): Partial<RowsByTable> =>
  Object.fromEntries(
    Object.entries(tables).map(([table, rows = []]) => [
      table,
      rows.map((row) => {
        const filled = Object.entries(row).filter(([, cell]) => cell !== '');
        const lastupdated = row.lastupdated?.replace('T', ' ').replace('Z', '');
        return { ...row, ...zeros[table], ...Object.fromEntries(filled), ...(lastupdated && { lastupdated }) };
      }),
    ]),
  );
