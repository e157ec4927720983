import type { SaveRow } from '#database/database';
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
export interface ClaimRequest {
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

/** What was checked off at which visit: one record for each inventory line and diary action. */
export const claimentity = {
  ...frame,

  wrapper: (): ClaimRequest => ({ user: current.user.ccode }),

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

  /** Notes on every row who checked it and where; the rows at hand show it too. */
  async editClaimEntity(
    rows: readonly SaveRow<'Claimentity'>[],
    { checkBy, checkLocation }: { checkBy: string; checkLocation: string },
  ) {
    const change = { clcheckby: checkBy, clchecklocation: checkLocation };
    const saved = await frame.save(rows.map(({ tableID }) => ({ tableID, ...change })));
    for (const row of rows) Object.assign(row, change);
    return saved;
  },
};
