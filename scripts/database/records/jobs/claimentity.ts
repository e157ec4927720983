import type { ChangeSet } from '#database/database';
import type { Claimentity } from '#database/rows';
import { LOCAL_ONLY } from '#database/writing/changeLog';
import { createRecordModule } from '../base/record';
import { externalApi } from './claimentity.external';

const frame = createRecordModule('Claimentity', {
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

type Stored = Pick<Claimentity, 'tableID'> & Partial<Claimentity>;

const isUntouched = ({ clsyncstatus, clcheckedoff }: Stored): boolean =>
  clsyncstatus === LOCAL_ONLY && clcheckedoff === 'N';

/** What was checked off at which visit: one record for each inventory line and diary action. */
export const claimentity = {
  ...frame,

  /** Unchecked records that the office is not told of: they would cover what a colleague has checked off meanwhile. */
  saveUnchecked: (rows: readonly Partial<Claimentity>[]) =>
    frame.save(
      rows.map((row) => ({ ...row, clcheckedoff: 'N', clsyncstatus: LOCAL_ONLY })),
      { bypass: true },
    ),

  /**
   * Gives records a state, and stores with it what follows from that. The rows as they are now come at once; an untouched
   * one goes to the office as new.
   */
  saveState(rows: readonly Claimentity[], state: Partial<Claimentity>, following?: ChangeSet) {
    const cells = { ...state, clsyncstatus: '' };
    const changes = rows.map((row) => ({
      ...cells,
      tableID: row.tableID,
      rpidnumber: row.rpidnumber,
      _isNewForOffice: isUntouched(row),
      _enteredColumns: Object.keys(state) as (keyof Claimentity)[],
    }));
    return {
      marked: rows.map((row) => ({ ...row, ...cells })),
      saved: frame.save(changes, { dependentRows: following }),
    };
  },

  /** Notes on every row who checked it and where; the rows at hand show it too. */
  async editClaimEntity(
    rows: readonly Stored[],
    { checkBy, checkLocation }: { checkBy: string; checkLocation: string },
  ) {
    const change = { clcheckby: checkBy, clchecklocation: checkLocation };
    const saved = await frame.save(rows.map((row) => ({ tableID: row.tableID, ...change, _bypass: isUntouched(row) })));
    for (const row of rows) Object.assign(row, change);
    return saved;
  },

  ...externalApi,
};
