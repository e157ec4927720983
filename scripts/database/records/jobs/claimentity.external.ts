import { database } from '#database/database';
import { current } from '#session/current';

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

/** Offered by name; the app itself has no caller. */
export const externalApi = {
  wrapper: (): ClaimRequest => ({ user: current.user.ccode }),

  add: (request: ClaimRequest) =>
    database.save('Claimentity', {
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
