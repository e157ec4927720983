import { database } from '#database/database';
import { current } from '#session/current';

type Text = string | null;

interface ClaimRequest {
  rpidnumber?: Text;
  /** The item (`riid`). */
  custid?: Text;
  /** The diary entry (`ddid`). */
  credid?: Text;
  /** The code of the item (`inid`). */
  claimid?: Text;
  /** The `riid` of the item, followed by the `ddid` of the diary entry. */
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

/** The app doesn't use these functions yet. Keep them and their names. */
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
