import { beforeAll, expect, test } from 'vitest';
import { type ConditionList, database, type Operator, type QuerySpec } from '../database';

const texts = ['', 'A', 'AB', 'a', 'A B', 'C,A', 'C,A,B', '50%', '500', "it's", '10', '9'];

beforeAll(async () => {
  await database.open();
  await database.save(
    'Remcost',
    texts.map((rcdesc) => ({ rcdesc, rcroom: rcdesc })),
  );
});

const find = async (conditions: ConditionList<'Remcost'>) =>
  (await database.q({ table: 'Remcost', conditions, order: 'tableID' })).map(({ rcdesc }) => rcdesc);

test.each<[Operator, string | readonly string[], string[]]>([
  ['key', 'A', ['A']],
  ['key', '', []],
  ['eq', '', ['']],
  ['lk', 'a', ['A', 'a']],
  ['lk', '50%', ['50%']],
  ['gt', '9', texts.filter((text) => text > '9')],
  ['sw', '50%', ['50%']],
  ['nsw', 'a', texts.filter((text) => !/^a/i.test(text))],
  ['ew', 'B', ['AB', 'A B', 'C,A,B']],
  ['co', '%', ['50%']],
  ['co', '', texts],
  ['cob', 'A', ['', 'A', 'a', 'A B', 'C,A', 'C,A,B']],
  ['cnob', 'B', ['A B', 'C,A,B']],
  ['ncob', 'a', texts.filter((text) => !/a/i.test(text))],
  ['in', "it's,9", ["it's", '9']],
  ['in', ['C,A', '9'], ['C,A', '9']],
  ['in', [], []],
  ['nin', texts.slice(2), ['', 'A']],
])('%s %j finds %j', async (op, val, found) => {
  expect(await find([{ name: 'rcdesc', op, val }])).toEqual(found);
});

const is = (val: string) => ({ name: 'rcdesc', op: 'eq', val }) as const;
const has = (val: string) => ({ name: 'upper(rcroom)', op: 'co', val }) as const;

test.each<[string, ConditionList<'Remcost'>, string[]]>([
  ['conditions must all hold', [has('A'), has('B')], ['AB', 'A B', 'C,A,B']],
  ['one of the lists must hold', [[is('A')], [is('9')]], ['A', '9']],
  ['a condition that asks nothing changes nothing', [[is('A')], [is('9')], has('')], ['A', '9']],
  ['a condition beside lists must hold with them', [has('C'), [[is('A')], [has('B')]]], ['C,A,B']],
  ['a list that asks nothing finds all', [has(''), [[has('')]]], texts],
])('%s', async (_, conditions, found) => {
  expect(await find(conditions)).toEqual(found);
});

test('sorts texts as numbers, and answers only the columns and rows asked for', async () => {
  const numbers = {
    table: 'Remcost',
    conditions: [{ name: 'rcdesc', op: 'in', val: '9,10' }],
    intSort: 'rcdesc',
    order: ['intSort desc', 'rcroom'],
  } as const;
  expect(await database.q({ ...numbers, fields: ['rcdesc'], limit: 1 })).toEqual([
    { groupId: '1', rcdesc: '10', intSort: 10 },
  ]);
  expect((await database.q(numbers)).map(({ rcdesc, intSort }) => [rcdesc, intSort])).toEqual([
    ['10', 10],
    ['9', 9],
  ]);
});

test.each<Partial<Record<keyof QuerySpec<'Remcost'>, unknown>>>([
  { conditions: [{ name: "rcdesc = '' OR upper(rcdesc)", op: 'eq', val: '' }] },
  { order: 'rcdesc; DROP TABLE Remcost' },
  { order: '(SELECT 1) desc' },
  { fields: ['rcdesc', '* FROM Code --'] },
  { intSort: 'nothing' },
  { table: 'Remcost, Code' },
])('refuses names that the data map does not know: %j', async (spec) => {
  await expect(database.q({ table: 'Remcost', ...spec } as QuerySpec<'Remcost'>)).rejects.toThrow(/There is no|has no/);
});

test('a misspelt column does not compile', async () => {
  // @ts-expect-error
  const read = database.q({ table: 'Remcost', order: 'rcdecs' });
  await expect(read).rejects.toThrow('has no column');
  // @ts-expect-error
  expect(await database.save('Invoice', { rcdecs: 'Chair' })).toEqual([]);
});

test('many reads come back in the order asked, whatever their database', async () => {
  await database.save('Code', { ccode: 'X' });
  const [none, codes, items] = await database.queryMany([
    { table: 'Remcost', conditions: [{ name: 'rcid', op: 'key', val: undefined }] },
    { table: 'Code', fields: ['ccode'] },
    { table: 'Remcost', conditions: [is('A')] },
  ]);
  expect([none, codes, items?.length]).toEqual([[], [{ groupId: '1', ccode: 'X' }], 1]);
});

test('finds the local copies of received rows by their key', async () => {
  const copies = await database.findLocalIds('Remcost', 'rcdesc', ['9', 'A', '', 'unknown']);
  expect([...copies.keys()].sort()).toEqual(['9', 'A']);
});

test('fields come in each combination once, whatever sorts them, and an order can leave the case aside', async () => {
  const rooms = ['Hall', 'attic', 'Hall'].map((rcroom, rcno) => ({ rpidnumber: 'rooms', rcroom, rcno }));
  await database.save('Remcost', rooms);
  const found = await database.q({
    table: 'Remcost',
    conditions: [{ name: 'rpidnumber', op: 'eq', val: 'rooms' }],
    fields: ['rcroom'],
    intSort: 'rcno',
    order: ['rcroom COLLATE NOCASE', 'intSort'],
  });
  expect(found.map(({ rcroom }) => rcroom)).toEqual(['attic', 'Hall']);
});
