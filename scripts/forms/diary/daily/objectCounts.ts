import type { Remcost } from '#database/rows';
import { hasName } from '#records/diary/assigned';
import { remcost } from '#records/items/remcost';
import { countPieces, isFineArtCompany, isFineArtType } from '#records/jobs/fineArt';
import type { DiaryListRow, ObjectCounts } from './listRow';

const fields = ['tableID', 'rpidnumber', 'rcdiary', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

function countObjects(objects: Pick<Remcost, (typeof fields)[number]>[]): ObjectCounts {
  const { artworkCount, containerCount } = countPieces(objects);
  const { artworkCount: packed } = countPieces(objects.filter(({ rcpackshortcut: container }) => container));
  return { pieceCount: artworkCount, packCount: containerCount, packed, unpacked: artworkCount - packed };
}

/** Adds to the entries of fine-art jobs how many objects they handle. Only one company wants this. */
export async function addObjectCounts(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  if (!isFineArtCompany()) return rows;
  const jobTypes = [...new Set(rows.flatMap(({ removal }) => removal.rtype || []))];
  const areFineArt = await Promise.all(jobTypes.map(isFineArtType));
  const isFineArtRow = ({ removal }: DiaryListRow) => areFineArt[jobTypes.indexOf(removal.rtype ?? '')];
  const jobNumbers = rows.filter(isFineArtRow).map(({ diary }) => diary.rpidnumber);
  const objects = await remcost.get(
    [
      { name: 'rctype', op: 'eq', val: 'Object' },
      { name: 'rpidnumber', op: 'in', val: jobNumbers },
    ],
    { fields },
  );
  const objectsOf = ({ diary }: DiaryListRow) =>
    objects.filter(
      ({ rpidnumber, rcdiary: entryIds }) => rpidnumber === diary.rpidnumber && hasName(entryIds, diary.ddid),
    );
  return rows.map((row) => (isFineArtRow(row) ? { ...row, counts: countObjects(objectsOf(row)) } : row));
}
