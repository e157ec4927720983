import type { ChangeSet } from '#database/database';
import type { Claimentity } from '#database/rows';
import { LOCAL_ONLY } from '#database/writing/changeLog';
import { createRecordModule } from '../base/record';
import { externalApi } from './claimentity.external';

/**
 * Reads and saves the check results of items at diary entries. `filter` has the keys by which they can be found, and
 * their columns.
 */
const baseModule = createRecordModule('Claimentity', {
  label: 'Claimentity',
  key: 'clcompositeid',
  filter: {
    credid: 'clcredid',
    custid: ['in', 'clcustid'],
    date: 'cldate',
    ddtime: 'clddtime',
    checkedoff: 'clcheckedoff',
    type: 'cltype',
  },
});

type StoredRow = Pick<Claimentity, 'tableID'> & Partial<Claimentity>;

/** Whether nobody has checked off the item yet. The office doesn't know such a row. */
const isUntouched = ({ clsyncstatus, clcheckedoff }: StoredRow): boolean =>
  clsyncstatus === LOCAL_ONLY && clcheckedoff === 'N';

/**
 * The check results of items at diary entries, for offices with a separate check for each entry. There is one row for
 * each item and entry.
 */
export const claimentity = {
  ...baseModule,

  /**
   * Adds rows for items that are not checked off yet. They aren't sent, because they would overwrite a colleague's
   * results.
   */
  saveUnchecked: (rows: readonly Partial<Claimentity>[]) =>
    baseModule.save(
      rows.map((row) => ({ ...row, clcheckedoff: 'N', clsyncstatus: LOCAL_ONLY })),
      { bypass: true },
    ),

  /**
   * Saves a check result, such as "found by Jo at 14:05", in several rows. `dependentRows` are changes of other tables
   * that are saved with it. Returns the changed rows at once, while they are still being saved.
   */
  saveResult(rows: readonly Claimentity[], result: Partial<Claimentity>, dependentRows?: ChangeSet) {
    const newValues = { ...result, clsyncstatus: '' };
    const changes = rows.map((row) => ({
      ...newValues,
      tableID: row.tableID,
      rpidnumber: row.rpidnumber,
      _isNewForServer: isUntouched(row),
      _enteredColumns: Object.keys(result) as (keyof Claimentity)[],
    }));
    return {
      changedRows: rows.map((row) => ({ ...row, ...newValues })),
      saved: baseModule.save(changes, { dependentRows }),
    };
  },

  /** Stores in all rows who has done the check, and where. Also changes the given rows, so that the screen shows it. */
  async editClaimEntity(
    rows: readonly StoredRow[],
    { checkBy, checkLocation }: { checkBy: string; checkLocation: string },
  ) {
    const change = { clcheckby: checkBy, clchecklocation: checkLocation };
    const changedRows = rows.map((row) => ({ tableID: row.tableID, ...change, _bypass: isUntouched(row) }));
    const rowIds = await baseModule.save(changedRows);
    for (const row of rows) Object.assign(row, change);
    return rowIds;
  },

  ...externalApi,
};
