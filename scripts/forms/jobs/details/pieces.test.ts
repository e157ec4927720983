import { expect, test } from 'vitest';
import { countPieces } from './pieces';

test('a container and the works in it are one pack', () => {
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
  expect(countPieces(lines)).toEqual({ pieces: 3, packs: 1 });
});
