import { code } from '#records/codes/code';
import { splitNames } from '#records/diary/entryMerging';
import { remcost } from '#records/items/remcost';
import { type DiaryListRow, jobsCondition } from './listRow';

/** Gives each row the answer of the last of its crew who has one. Two reads serve the whole list. */
export async function addConfirmations(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  const ddids = rows.flatMap(({ diary }) => (diary.ddlabact && diary.ddid) || []);
  if (!ddids.length) return rows;
  const [labour, lines] = await Promise.all([
    code.getByType('Labour'),
    remcost.get([jobsCondition(rows), { name: 'ddid', op: 'in', val: ddids }, { name: 'inid', op: 'neq' }], {
      fields: ['tableID', 'ddid', 'inid', 'rcconfirmed'],
    }),
  ]);
  // Backwards, so that the first of several stays in the map.
  const people = new Map(
    labour.toReversed().flatMap(({ ccode, cdiaryname, cshort }) => [cdiaryname, cshort].map((name) => [name, ccode])),
  );
  const answers = new Map(lines.toReversed().map(({ ddid, inid, rcconfirmed }) => [`${ddid} ${inid}`, rcconfirmed]));
  return rows.map((row) => {
    const { ddid, ddlabact } = row.diary;
    const crew = splitNames(ddlabact);
    return { ...row, confirmed: crew.map((name) => answers.get(`${ddid} ${people.get(name)}`)).findLast(Boolean) };
  });
}
