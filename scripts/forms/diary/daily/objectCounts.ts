import type { JobLine } from '#database/rows';
import { listContains } from '#records/diary/assigned';
import { remcost } from '#records/items/remcost';
import { countPieces, isFineArtCompany, isFineArtType } from '#records/jobs/fineArt';
import type { DiaryListRow, ObjectCounts } from './listRow';

const fields = ['tableID', 'rpidnumber', 'rcdiary', 'rcclientnumber', 'rcpackshortcut', 'rcbarcode'] as const;

function countObjects(objects: Pick<JobLine, (typeof fields)[number]>[]): ObjectCounts {
  const { artworkCount, containerCount } = countPieces(objects);
  const packedObjects = objects.filter(({ rcpackshortcut: containerNumber }) => containerNumber);
  const { artworkCount: packedCount } = countPieces(packedObjects);
  return {
    pieceCount: artworkCount,
    packCount: containerCount,
    packed: packedCount,
    unpacked: artworkCount - packedCount,
  };
}

export async function addObjectCounts(rows: DiaryListRow[]): Promise<DiaryListRow[]> {
  if (!isFineArtCompany()) return rows;
  const jobTypes = [...new Set(rows.flatMap(({ removal }) => removal.rtype || []))];
  const areFineArt = await Promise.all(jobTypes.map(isFineArtType));
  const isFineArtRow = ({ removal: { rtype: jobType = '' } }: DiaryListRow) => areFineArt[jobTypes.indexOf(jobType)];
  const jobNumbers = rows.filter(isFineArtRow).map(({ diary: { rpidnumber: jobNumber } }) => jobNumber);
  const objects = await remcost.get(
    [
      { name: 'rctype', op: 'eq', val: 'Object' },
      { name: 'rpidnumber', op: 'in', val: jobNumbers },
    ],
    { fields },
  );
  const objectsOf = ({ diary: { rpidnumber: jobNumber, ddid: entryId } }: DiaryListRow) =>
    objects.filter(
      ({ rpidnumber: jobOfObject, rcdiary: entryIds }) => jobOfObject === jobNumber && listContains(entryIds, entryId),
    );
  return rows.map((row) => (isFineArtRow(row) ? { ...row, counts: countObjects(objectsOf(row)) } : row));
}
