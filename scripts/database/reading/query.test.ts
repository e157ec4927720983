/*
 * Runs the query functions on an opened database and compares the returned rows with lists of
 * expected texts. The rows saved before the first test are shared, and their insertion order is
 * the order of the expected results. Some cases expect the whole table, so tests that add rows to
 * `Remcost` must come after them.
 */
import { beforeAll, expect, test } from 'vitest';
import { type ConditionList, database, type Operator, type QuerySpec } from '../database';

/**
 * "500" would be found by "50%" if the percent sign acted as a wildcard. "10" and "9" sort
 * differently as texts and as numbers.
 */
const texts = ['', 'A', 'AB', 'a', 'A B', 'C,A', 'C,A,B', '50%', '500', "it's", '10', '9'];

beforeAll(async () => {
  await database.open();
  await database.save(
    'Remcost',
    texts.map((rcdesc) => ({ rcdesc, rcroom: rcdesc })),
  );
});

const findDescriptions = async (conditions: ConditionList<'Remcost'>) =>
  (await database.q({ table: 'Remcost', conditions, order: 'tableID' })).map(({ rcdesc }) => rcdesc);

// An empty value means something different to each operator: `key` finds nothing, `eq` finds the
// empty text, and `co` is ignored, so all rows come back. `gt` compares texts, so "10" and "500"
// aren't greater than "9".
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
])('the operator "%s" with the value %j finds %j', async (op, val, expectedTexts) => {
  expect(await findDescriptions([{ name: 'rcdesc', op, val }])).toEqual(expectedTexts);
});

const equals = (val: string) => ({ name: 'rcdesc', op: 'eq', val }) as const;
const contains = (val: string) => ({ name: 'upper(rcroom)', op: 'co', val }) as const;

// In the third case, the blank condition must vanish before the operator is chosen. If it counted
// as a single condition, the two lists would be joined with AND, and no text equals both "A" and
// "9".
test.each<[string, ConditionList<'Remcost'>, string[]]>([
  ['all conditions of a list must be true', [contains('A'), contains('B')], ['AB', 'A B', 'C,A,B']],
  ['one of several lists is enough', [[equals('A')], [equals('9')]], ['A', '9']],
  ['a condition without a value is ignored', [[equals('A')], [equals('9')], contains('')], ['A', '9']],
  ['a condition next to lists must be true, too', [contains('C'), [[equals('A')], [contains('B')]]], ['C,A,B']],
  ['a list without any values finds all rows', [contains(''), [[contains('')]]], texts],
])('%s', async (_, conditions, expectedTexts) => {
  expect(await findDescriptions(conditions)).toEqual(expectedTexts);
});

test('texts can be sorted as numbers, and a query can be limited to some columns and rows', async () => {
  const query = {
    table: 'Remcost',
    conditions: [{ name: 'rcdesc', op: 'in', val: '9,10' }],
    intSort: 'rcdesc',
    order: ['intSort desc', 'rcroom'],
  } as const;
  // Sorted as text in descending order, "9" would come first, and the limit would keep the wrong
  // row.
  expect(await database.q({ ...query, fields: ['rcdesc'], limit: 1 })).toEqual([
    { groupId: '1', rcdesc: '10', intSort: 10 },
  ]);
  expect((await database.q(query)).map(({ rcdesc, intSort }) => [rcdesc, intSort])).toEqual([
    ['10', 10],
    ['9', 9],
  ]);
});

// Values are bound as parameters, but names become part of the SQL text. So each name must match a
// known table or column, even inside `upper(...)` or before "desc".
test.each<Partial<Record<keyof QuerySpec<'Remcost'>, unknown>>>([
  { conditions: [{ name: "rcdesc = '' OR upper(rcdesc)", op: 'eq', val: '' }] },
  { order: 'rcdesc; DROP TABLE Remcost' },
  { order: '(SELECT 1) desc' },
  { fields: ['rcdesc', '* FROM Code --'] },
  { intSort: 'nothing' },
  { table: 'Remcost, Code' },
])('a query with a name that isn’t in the data map is rejected: %j', async (spec) => {
  await expect(database.q({ table: 'Remcost', ...spec } as QuerySpec<'Remcost'>)).rejects.toThrow(/There is no|has no/);
});

test('a misspelt column is a type error', async () => {
  // @ts-expect-error
  const reading = database.q({ table: 'Remcost', order: 'rcdecs' });
  await expect(reading).rejects.toThrow('has no column');
  // @ts-expect-error
  expect(await database.save('Invoice', { rcdecs: 'Chair' })).toEqual([]);
});

test('several queries return their rows in the order of the queries, even from different databases', async () => {
  await database.save('Code', { ccode: 'X' });
  // Queries are grouped by database before they run, so the `Code` query between two `Remcost`
  // queries shows whether the results are put back in place. The first finds nothing but still
  // returns an empty list.
  const [noRows, codes, items] = await database.queryMany([
    { table: 'Remcost', conditions: [{ name: 'rcid', op: 'key', val: undefined }] },
    { table: 'Code', fields: ['ccode'] },
    { table: 'Remcost', conditions: [equals('A')] },
  ]);
  expect([noRows, codes, items?.length]).toEqual([[], [{ groupId: '1', ccode: 'X' }], 1]);
});

test('if one of several queries fails, the log names this query', async () => {
  const log: string[] = [];
  database.setLogFunction((line) => log.push(line));
  await database.qp({ query: 'ALTER TABLE Costs RENAME TO Missing' });
  await expect(database.queryMany([{ table: 'Remcost' }, { table: 'Costs' }])).rejects.toThrow('no such table');
  // The tests share the database, so the table gets its name back.
  await database.qp({ query: 'ALTER TABLE Missing RENAME TO Costs' });
  database.setLogFunction();
  expect(log.join()).toMatch(/Query: SELECT .* FROM Costs/s);
});

test('the local copies of received rows are found by their key', async () => {
  const rowIdsByKey = await database.findLocalIds('Remcost', 'rcdesc', ['9', 'A', '', 'unknown']);
  expect([...rowIdsByKey.keys()].sort()).toEqual(['9', 'A']);
});

test('rows that are equal in the selected fields are returned once, and an order can ignore capitals', async () => {
  // The two "Hall" rows have the numbers 0 and 2, so they only become one row because they are
  // grouped by room. Case-sensitive sorting would put "Hall" before "attic".
  const rooms = ['Hall', 'attic', 'Hall'].map((rcroom, rcno) => ({ rpidnumber: 'rooms', rcroom, rcno }));
  await database.save('Remcost', rooms);
  const selectedRows = await database.q({
    table: 'Remcost',
    conditions: [{ name: 'rpidnumber', op: 'eq', val: 'rooms' }],
    fields: ['rcroom'],
    intSort: 'rcno',
    order: ['rcroom COLLATE NOCASE', 'intSort'],
  });
  expect(selectedRows.map(({ rcroom }) => rcroom)).toEqual(['attic', 'Hall']);
});
