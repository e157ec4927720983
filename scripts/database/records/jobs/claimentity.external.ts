import { database } from '#database/database';
import { current } from '#session/current';

type Text = string | null;

/** The options for reading the results of inventory checks at diary entries, or for adding a result. */
interface ClaimRequest {
  /** The job number. */
  rpidnumber?: Text;
  /** The server's key of the item (`riid`). For reading, this can be a list with commas between. */
  custid?: Text;
  /** The server's key of the diary entry. */
  credid?: Text;
  /** The code of the item (`inid`). */
  claimid?: Text;
  /** The key of a new result: that of the item, followed by that of the diary entry. */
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
 * Functions for the results that items have in the inventory check of a diary entry, such as "found at the uplift".
 * The app doesn't use these functions yet. Keep them and their names.
 */
export const externalApi = {
  wrapper: (): ClaimRequest => ({ user: current.user.ccode }),

  /** Adds the result of an item (`custid`) at a diary entry (`credid`). */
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
