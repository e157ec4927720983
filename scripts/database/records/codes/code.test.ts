import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type JobRow, type ReferenceRow } from '#session/rows';
import { code } from './code';

const codeRow = (columns: Partial<ReferenceRow>) => blankRow<ReferenceRow>(columns);

beforeEach(async () => {
  await database.open();
  await database.delm(code.deleteCodes(true));
  await database.clearSyncTable();
  current.removal = blankRow<JobRow>({ rnumber: '1234', rbrch: 'SYD', rtype: 'REM' });
});

test('rows are sorted by their position as a number, unless it is the only column or the order is forced', async () => {
  await code.save(['10', '2', '2'].map((csort, i) => ({ ctype: 'Room', csort, cdesc: `${csort} ${9 - i}` })));
  const readSorted = async (...order: Parameters<typeof code.getByType>[1][]) =>
    (await code.getByType('Room', ...order)).map(({ cdesc }) => cdesc);
  expect(await readSorted(['csort', 'cdesc'])).toEqual(['2 7', '2 8', '10 9']);
  expect((await readSorted('csort'))[0]).toBe('10 9');
  expect(await code.get({ forceSort: ['csort', 'cdesc'] }, 'cdesc')).toMatchObject([{ csort: '10' }, {}, {}]);
});

test.each([
  [{ type: 'Room,Menu' }, ['K', 'M1', 'M2']],
  [{ type: 'Menu', code: 'm1' }, ['M1']],
  [{ type: 'Menu', menuNotInactive: false }, ['M2']],
  [{ domestic: false }, ['T']],
  [{ domestic: true, type: 'Tax' }, ['T']],
  [{ type: 'Room', jobtypeopt: 'REM', extypeopt: 'REM' }, ['K']],
  [{ type: 'Room', jobtypeopt: 'EM' }, []],
  [{ type: 'Tax', estAct: 'Act' }, []],
])('the filter %j finds these codes', async (filter, expected) => {
  await code.save([
    { ctype: 'Room', ccode: 'K', cdomtypes: 'OFF,REM' },
    { ctype: 'Menu', ccode: 'M1', cvalue: 'Inactive' },
    { ctype: 'Menu', ccode: 'M2' },
    { ctype: 'Tax', ccode: 'T', cdaskarel: 'C', cestact: 'Estimated' },
  ]);
  expect((await code.get(filter, 'ccode')).map(({ ccode }) => ccode)).toEqual(expected);
});

test('an empty code, number or description finds nothing', async () => {
  await code.save({ ctype: 'Object', ccode: 'O1', cnumber: '7' });
  expect(await code.getObject('7')).toHaveLength(1);
  const readings = [code.getObject(''), code.getByCode('Object', ''), code.getByDesc('Object', '')];
  expect((await Promise.all(readings)).flat()).toEqual([]);
});

test('rows that are read by their ids have the order of the ids', async () => {
  const [a, b] = await code.save([{ ccode: 'A' }, { ccode: 'B' }]);
  expect((await code.getByTids([b, '', a])).map((found) => found?.ccode)).toEqual(['B', undefined, 'A']);
});

test.each<[Partial<ReferenceRow>, boolean]>([
  [{ cbranch: 'MEL' }, true],
  [{ cbranch: 'MEL', cshowbrch: 'MEL,BNE' }, false],
  [{ cbranch: 'MEL', cshowbrch: 'mel,syd' }, true],
  [{ cbranch: 'MEL', cshowbrch: 'SYD', ctype: 'Location' }, false],
  [{ cbranch: 'SYD', cdomtypes: 'OFF', ctype: 'Location' }, true],
  [{ cdomtypes: 'OFF' }, false],
  [{ cdomtypes: 'OFF REM' }, true],
  [{ cdomtypes: 'OFF', ctype: 'Dom Type' }, true],
  [{ cshowcc: 'OFF', ctype: 'Dom Type' }, false],
])('in the branch SYD and for a job of the type REM, the code %j is offered: %s', (columns, isOffered) => {
  const codes = [codeRow(columns)];
  fillCodes([codeRow({ ctype: 'Setting', ccode: 'BranchFilter', cvalue: 'Yes' })]);
  expect(code.branchFilter(codes)).toEqual(isOffered ? codes : []);
  fillCodes([]);
  expect(code.branchFilter(codes)).toEqual(codes);
});

test.each([
  ['REM,OFF', '', true],
  ['rem', '', false],
  ['OFF, REM', '', false],
  ['', 'OFF,REM', false],
])('a code for "%s" without "%s" is offered for a job of the type REM: %s', (cdomtypes, cextypes, isOffered) => {
  const codes = [codeRow({ cdomtypes, cextypes })];
  fillCodes([codeRow({ ctype: 'SysParam', ccode: 'ComboFilter', cvalue: 'y' })]);
  expect(code.codeFilter('type', codes)).toHaveLength(isOffered ? 1 : 0);
  fillCodes([]);
  expect(code.codeFilter('type', codes)).toHaveLength(1);
});

test('users see the branches that are listed in their own code', async () => {
  await code.save(['SYD', 'MEL', 'BNE'].map((ccode) => ({ ctype: 'Branch', ccode })));
  const readBranches = async (cbranchread: string) =>
    (await code.getSecureBranches({ cbranchread })).map(({ ccode }) => ccode);
  expect(await readBranches('syd, mel')).toEqual(['SYD']);
  expect(await readBranches('')).toHaveLength(3);
});

test('a changed object replaces the stored one, and is only sent on request', async () => {
  await code.save(
    [
      { ctype: 'Object', ccode: 'O1', clocation: 'A', cdesc: 'Vase' },
      { ctype: 'Object', ccode: 'o1' },
    ],
    {
      bypass: true,
    },
  );
  const update = { tableID: 99, ctype: 'Object', ccode: 'O1', clocation: 'B' };
  await code.updateObject(update);
  expect(await database.recordCount('Sync')).toBe(0);
  await code.updateObject({ ...update, clocation: 'C' }, true);
  await code.updateObject({ ...update, clocation: 'C' }, true);
  expect(await database.recordCount('Sync')).toBe(1);
  expect(await code.getByType('Object')).toMatchObject([{ clocation: 'C', cdesc: 'Vase' }, { clocation: '' }]);
});

test('received codes replace the stored ones, but not the settings of the user', async () => {
  await code.save([
    { ctype: 'Room', ccode: 'K' },
    { ctype: 'Room', ccode: 'L' },
    { ctype: 'Tax', ccode: 'K' },
  ]);
  await database.delm(code.deleteCodes({ Code: [{ ctype: 'Room', ccode: 'K' }, { ccode: 'L' }] }));
  expect(await code.get()).toHaveLength(2);
  await database.delm(code.deleteCodes({ Code: [{ ctype: 'Room' }] }));
  expect(await code.get()).toMatchObject([{ ctype: 'Tax' }]);

  fillCodes([codeRow({ ctype: 'Setting', ccode: 'A', cvalue: 'No' }), codeRow({ ctype: 'Setting', ccode: 'B' })]);
  const received = { Code: ['A', 'B'].map((ccode) => ({ ctype: 'Setting', ccode, cvalue: 'Yes' })) };
  expect(code.preserveSettings(received).Code.map(({ cvalue }) => cvalue)).toEqual(['No', 'Yes']);
});
