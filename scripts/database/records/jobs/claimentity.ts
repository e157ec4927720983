import type { ChangeSet } from '#database/database';
import type { DiaryCheckResult } from '#database/rows';
import { LOCAL_ONLY } from '#database/writing/changeLog';
import { createRecordModule } from '../base/record';
import { externalApi } from './claimentity.external';

/**
 * Reads and saves the results that items have in the inventory check of a diary entry, such as "found at the uplift".
 * In spite of its name, the table `Claimentity` has no claims. `filter` maps the keys by which callers can search to
 * columns. "in" allows several values.
 */
const checkResultRecords = createRecordModule('Claimentity', {
  label: 'Claimentity',
  key: 'clcompositeid',
  filter: {
    credid: 'clcredid', // the diary entry
    custid: ['in', 'clcustid'], // the item
    date: 'cldate',
    ddtime: 'clddtime',
    checkedoff: 'clcheckedoff', // the result, such as "Y" for found
    type: 'cltype',
  },
});

type StoredRow = Pick<DiaryCheckResult, 'tableID'> & Partial<DiaryCheckResult>;

/** Whether nobody has checked off the item at the diary entry yet. Such a row is only on this device. */
const isUntouched = ({ clsyncstatus: syncStatus, clcheckedoff: result }: StoredRow): boolean =>
  syncStatus === LOCAL_ONLY && result === 'N';

/**
 * The results of inventory checks at diary entries, and not claims. They are used if the company has a separate check
 * for each diary entry, such as the uplift and the delivery. There is one row for each item and entry.
 */
export const claimentity = {
  ...checkResultRecords,

  /**
   * Adds rows for items that are not checked off yet. They are not sent to the server (`bypass`), because they could
   * overwrite the results of a colleague.
   */
  saveUnchecked: (rows: readonly Partial<DiaryCheckResult>[]) =>
    checkResultRecords.save(
      rows.map((row) => ({ ...row, clcheckedoff: 'N', clsyncstatus: LOCAL_ONLY })),
      { bypass: true },
    ),

  /**
   * Saves the same check result, such as "found by Jo at 14:05", for several items. `dependentRows` are changes of
   * other tables that are saved in the same transaction. Returns the changed rows immediately, while they are still
   * being saved.
   */
  saveResult(rows: readonly DiaryCheckResult[], result: Partial<DiaryCheckResult>, dependentRows?: ChangeSet) {
    const newValues = { ...result, clsyncstatus: '' };
    const changes = rows.map((row) => ({
      ...newValues,
      tableID: row.tableID,
      rpidnumber: row.rpidnumber,
      _isNewForServer: isUntouched(row), // sends the whole row, because it was only on this device
      // Send all values of the result, even those that were already stored.
      _enteredColumns: Object.keys(result) as (keyof DiaryCheckResult)[],
    }));
    return {
      changedRows: rows.map((row) => ({ ...row, ...newValues })),
      saved: checkResultRecords.save(changes, { dependentRows }),
    };
  },

  /**
   * Saves the person and the location of a check in the results of all its items. Also updates the given rows, because
   * the page shows them.
   */
  async editClaimEntity(
    rows: readonly StoredRow[],
    { checkBy, checkLocation }: { checkBy: string; checkLocation: string },
  ) {
    const change = { clcheckby: checkBy, clchecklocation: checkLocation };
    // Rows without a result are not sent to the server (`_bypass`).
    const changedRows = rows.map((row) => ({ tableID: row.tableID, ...change, _bypass: isUntouched(row) }));
    const rowIds = await checkResultRecords.save(changedRows);
    for (const row of rows) Object.assign(row, change);
    return rowIds;
  },

  ...externalApi,
};
