/*
 * Checks how the pieces of an inventory are counted, and for which companies works of art are
 * counted at all.
 */
import { expect, test } from 'vitest';
import { database } from '#database/database';
import { code } from '#records/codes/code';
import { loadCodesAll } from '#records/codes/loadCodes';
import { countPieces } from '#records/jobs/fineArt';
import { config } from '#session/config';
import { current } from '#session/current';
import { readPieces } from './pieces';

test('a container is counted as one package, together with the works of art in it', () => {
  const rows = [
    ['Artwork', 'P1', 'A1'],
    ['Artwork', 'P1', 'A2'],
    ['Component', '', 'A3'],
    ['Container', '', 'P1'],
    ['', 'P2', 'A4'],
  ] as const;
  const lines = rows.map(([rcclientnumber, rcpackshortcut, rcbarcode]) => ({
    rcclientnumber,
    rcpackshortcut,
    rcbarcode,
  }));
  // P1 is counted once, although two works of art name it and it has a line of its own.
  expect(countPieces(lines)).toEqual({ artworkCount: 3, containerCount: 1 });
});

test("works of art are counted for companies with the installation's prefix, unless the office has its own setting", async () => {
  await database.open();
  await code.save({ ctype: 'Dom Type', ccode: 'ART', ccorporate: 'F' });
  await code.save({ ctype: 'SysParam', ccode: 'CompCode', cvalue: 'GALLERY' });
  await loadCodesAll();
  current.removal = { ...current.removal, rtype: 'ART' };
  // The company code is "GALLERY", so the prefix matches regardless of upper and lower case.
  config.fineArtPrefix = 'gal';
  // No inventory was saved for this job, so the counts are zero. Undefined, as below, means that
  // nothing is counted.
  expect(await readPieces('R1')).toEqual({ artworkCount: 0, containerCount: 0 });
  await code.save({ ctype: 'Setting', ccode: 'FineArtCompanyPrefix', cvalue: '' });
  // A saved code takes effect only after the codes have been loaded again.
  await loadCodesAll();
  expect(await readPieces('R1')).toBeUndefined();
});
