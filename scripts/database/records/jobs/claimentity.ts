import type { ChangeSet } from '#database/database';
import type { Claimentity } from '#database/rows';
import { INTERNAL } from '#database/writing/changeLog';
import { current } from '#session/current';
import { record } from '../base/record';

const frame = record('Claimentity', {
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

type Text = string | null;

/** Asks for check-off records, or for a new one. */
interface ClaimRequest {
  rpidnumber?: Text;
  /** The inventory line's `riid`; a comma list when reading. */
  custid?: Text;
  /** The diary action. */
  credid?: Text;
  /** The inventory line's `inid`. */
  claimid?: Text;
  /** Key of a new record: the line's `riid` followed by the diary action. */
  compositeId?: Text;
  checkedoff?: Text;
  date?: Text;
  ddtime?: Text;
  type?: Text;
  checkby?: Text;
  checklocation?: Text;
  checkname?: Text;
  user?: Text;
}

type Stored = Pick<Claimentity, 'tableID'> & Partial<Claimentity>;

const isUntouched = ({ clsyncstatus, clcheckedoff }: Stored): boolean =>
  clsyncstatus === INTERNAL && clcheckedoff === 'N';

/** What was checked off at which visit: one record for each inventory line and diary action. */
export const claimentity = {
  ...frame,

  wrapper: (): ClaimRequest => ({ user: current.user.ccode }),

  /** Unchecked records that the office is not told of: they would cover what a colleague has checked off meanwhile. */
  begin: (rows: readonly Partial<Claimentity>[]) =>
    frame.save(
      rows.map((row) => ({ ...row, clcheckedoff: 'N', clsyncstatus: INTERNAL })),
      { bypass: true },
    ),

  /**
   * Gives records a state, and stores with it what follows from that. The rows as they are now come at once; an untouched
   * one goes to the office as new.
   */
  mark(rows: readonly Claimentity[], state: Partial<Claimentity>, following?: ChangeSet) {
    const cells = { ...state, clsyncstatus: '' };
    const changes = rows.map((row) => ({
      ...cells,
      tableID: row.tableID,
      rpidnumber: row.rpidnumber,
      _added: isUntouched(row),
    }));
    return { marked: rows.map((row) => ({ ...row, ...cells })), saved: frame.save(changes, { following }) };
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

  // Offered by name; the app itself has no caller.
  add: (request: ClaimRequest) =>
    frame.save({
      clclaimid: request.claimid,
      rpidnumber: request.rpidnumber,
      clcredid: request.credid,
      clcustid: request.custid,
      cldate: request.date,
      clddtime: request.ddtime,
      clcheckedoff: request.checkedoff,
      cltype: request.type,
      clcompositeid: request.compositeId,
    }),
};
