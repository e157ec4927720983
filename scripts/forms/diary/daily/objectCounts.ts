import type { Remcost } from '#database/rows';
import { hasName } from '#records/diary/assigned';
import { remcost } from '#records/items/remcost';
import { countPieces, isFineArtCompany, isFineArtType } from '#records/jobs/fineArt';
import type { DiaryListRow, ObjectCounts } from './listRow';

const fields = ['tableID', 'rpidnumber', 'rcdiary', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

function countObjects(objects: Pick<Remcost, (typeof fields)[number]>[]): ObjectCounts {
  const { pieces, packs } = countPieces(objects);
  const { pieces: packed } = countPieces(objects.filter(({ rcpackshortcut }) => rcpackshortcut));
  return { pieceCount: pieces, packCount: packs, packed, unpacked: pieces - packed };
}

/** Counts the objects that each entry of a fine-art job handles, for the one company that wants it. */
export async function addObjectCounts(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  if (!isFineArtCompany()) return rows;
  const types = [...new Set(rows.flatMap(({ removal }) => removal.rtype || []))];
  const isArt = await Promise.all(types.map(isFineArtType));
  const isCounted = ({ removal }: DiaryListRow) => isArt[types.indexOf(removal.rtype ?? '')];
  const jobs = rows.filter(isCounted).map(({ diary }) => diary.rpidnumber);
  const objects = await remcost.get(
    [
      { name: 'rctype', op: 'eq', val: 'Object' },
      { name: 'rpidnumber', op: 'in', val: jobs },
    ],
    { fields },
  );
  const objectsOf = ({ diary }: DiaryListRow) =>
    objects.filter(({ rpidnumber, rcdiary }) => rpidnumber === diary.rpidnumber && hasName(rcdiary, diary.ddid));
  return rows.map((row) => (isCounted(row) ? { ...row, counts: countObjects(objectsOf(row)) } : row));
}
