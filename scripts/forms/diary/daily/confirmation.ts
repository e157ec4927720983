import { code } from '#records/codes/code';
import { splitNames } from '#records/diary/entryMerging';
import { remcost } from '#records/items/remcost';
import { type DiaryListRow, jobsCondition } from './listRow';

/** If several people have answered, the answer of the last one in the crew counts. */
export async function addCrewConfirmations(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  const entryIds = rows.flatMap(({ diary: { ddlabact: crew, ddid: entryId } }) => (crew && entryId) || []);
  if (!entryIds.length) return rows;
  const [people, crewAssignments] = await Promise.all([
    code.getByType('Labour'),
    remcost.get([jobsCondition(rows), { name: 'ddid', op: 'in', val: entryIds }, { name: 'inid', op: 'neq' }], {
      fields: ['tableID', 'ddid', 'inid', 'rcconfirmed'],
    }),
  ]);
  // A map keeps the last value of a key. Both lists are reversed, so that the first person with a name and the first
  // answer of a person are kept.
  const personCodes = new Map(
    people.toReversed().flatMap(({ ccode: personCode, cdiaryname: diaryName, cshort: shortName }) => [
      [diaryName, personCode],
      [shortName, personCode],
    ]),
  );
  const answers = new Map(
    crewAssignments
      .toReversed()
      .map(({ ddid: entryId, inid: personCode, rcconfirmed: answer }) => [`${entryId} ${personCode}`, answer]),
  );
  return rows.map((row) => {
    const { ddid: entryId, ddlabact: crewNames } = row.diary;
    const crewAnswers = splitNames(crewNames).map((name) => answers.get(`${entryId} ${personCodes.get(name)}`));
    return { ...row, confirmed: crewAnswers.findLast(Boolean) };
  });
}
