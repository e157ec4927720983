import { database } from '#database/database';
import { IS_RESTORED } from '#database/writing/changeLog';
import { events } from '#session/events';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

/** What stands for itself in a job; the number of an invoice is all that it has. */
const records = {
  Remcost: "iif(rcinvent = 'Y', rcdesc, '')",
  Diary: 'dddesc',
  Custcon: "coalesce(nullif(ccfullname, ''), ccname)",
  Custinvh: 'ciinv',
  Costsh: 'chdesc',
};

const STAYED =
  'One of you has deleted what the other has worked with, so it is still there:\n\n%1\n\nPlease check that nothing is listed twice.';

/**
 * The office may have made anew what it has deleted: only people know which one counts. To be asked before a reply is stored;
 * answers what tells the user afterwards. What waits to go whole again was told when it stayed.
 */
export async function tellStayed({ db }: Run, disputed: Incoming['disputed']): Promise<() => Promise<void>> {
  const query = `SELECT stable || '/' || sid AS id FROM Sync WHERE ${IS_RESTORED}`;
  const told = new Set((await database.qp<{ id: string }>({ query, db })).map(({ id }) => id));
  const parts = Object.entries(records).map(
    ([table, name]) => `
      SELECT rpidnumber || ': ' || ${name} AS text FROM ${table} AS own JOIN Removal ON rnumber = rpidnumber
      WHERE rsyncstatus != 'D' AND ${name} != '' AND '${table}/' || own.tableID IN (SELECT value FROM json_each(?1))`,
  );
  return async () => {
    const ids = disputed.map(({ table, tableID }) => `${table}/${tableID}`).filter((id) => !told.has(id));
    if (!ids.length) return;
    const values = [JSON.stringify(ids)];
    const rows = await database.qp<{ text: string }>({ query: parts.join(' UNION '), values, db });
    const lines = rows.map(({ text }) => text).join('\n');
    if (lines)
      events.emit('notice', { title: 'Still There', text: STAYED, params: lines, toOffice: lines, isNews: true });
  };
}
