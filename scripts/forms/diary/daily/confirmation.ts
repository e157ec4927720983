import { code } from '#records/codes/code';
import { splitNames } from '#records/diary/entryMerging';
import { remcost } from '#records/items/remcost';
import { type DiaryListRow, jobsCondition } from './listRow';

/**
 * Adds to each row whether its crew has confirmed the work: "Confirmed" or "Unconfirmed". If several people have
 * answered, the last one in the crew counts. The data of all rows is read at once.
 */
export async function addCrewConfirmations(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  const entryIds = rows.flatMap(({ diary }) => (diary.ddlabact && diary.ddid) || []);
  if (!entryIds.length) return rows;
  const [people, lines] = await Promise.all([
    code.getByType('Labour'),
    remcost.get([jobsCondition(rows), { name: 'ddid', op: 'in', val: entryIds }, { name: 'inid', op: 'neq' }], {
      fields: ['tableID', 'ddid', 'inid', 'rcconfirmed'],
    }),
  ]);
  // Both lists are reversed, so that the first of several people with the same name, and the first of several lines, is
  // kept.
  const personIds = new Map(
    people.toReversed().flatMap(({ ccode, cdiaryname, cshort }) => [cdiaryname, cshort].map((name) => [name, ccode])),
  );
  const answers = new Map(lines.toReversed().map(({ ddid, inid, rcconfirmed }) => [`${ddid} ${inid}`, rcconfirmed]));
  return rows.map((row) => {
    const { ddid: entryId, ddlabact: crewNames } = row.diary;
    const crewAnswers = splitNames(crewNames).map((name) => answers.get(`${entryId} ${personIds.get(name)}`));
    return { ...row, confirmed: crewAnswers.findLast(Boolean) };
  });
}
