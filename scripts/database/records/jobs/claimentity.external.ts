import { database } from '#database/database';
import { current } from '#session/current';

type Text = string | null;

/** The options for reading check results at diary entries, or for adding one. */
interface ClaimRequest {
  rpidnumber?: Text;
  /** The `riid` of the item. For reading, this can be a list with commas between. */
  custid?: Text;
  /** The id of the diary entry. */
  credid?: Text;
  /** The `inid` of the item. */
  claimid?: Text;
  /** The key of a new row: the `riid` of the item, followed by the id of the diary entry. */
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

/**
 * Functions for the check results at diary entries. The app doesn't call them. They are available to others by name.
 */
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
