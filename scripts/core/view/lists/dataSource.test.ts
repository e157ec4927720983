import { effect } from '@preact/signals-core';
import { expect, test } from 'vitest';
import { DataSource, type DataSourceOptions } from './dataSource';

interface Item {
  name: string;
  room: string;
  number: string;
}

const items = (): Item[] => [
  { name: 'lamp', room: 'Kitchen', number: '10' },
  { name: 'Sofa', room: 'Attic', number: '9' },
  { name: "Älteres D'Arcy-Bett", room: 'Kitchen', number: '' },
  { name: 'Chair', room: 'Attic', number: '9' },
];

test.each<[string, DataSourceOptions<Item>, string, string[]]>([
  ['in the order in which they were set', {}, '', ['lamp', 'Sofa', "Älteres D'Arcy-Bett", 'Chair']],
  [
    'in alphabetical order, whatever their case',
    { sort: [{ by: 'name' }] },
    '',
    ["Älteres D'Arcy-Bett", 'Chair', 'lamp', 'Sofa'],
  ],
  [
    'by the size of their number, then by name',
    { sort: [{ by: 'number', as: 'number', descending: true }, { by: 'name' }] },
    '',
    ['lamp', 'Chair', 'Sofa', "Älteres D'Arcy-Bett"],
  ],
  ['that the search finds in any case', {}, ' SOFA ', ['Sofa']],
  [
    'that the search finds without accents and with the apostrophe of any keyboard',
    {},
    'alteres d’',
    ["Älteres D'Arcy-Bett"],
  ],
  [
    'of the first page of the search results',
    { sort: [{ by: 'name' }], pageSize: 1 },
    'kitchen',
    ["Älteres D'Arcy-Bett"],
  ],
  [
    'in sorted groups, which are sorted inside',
    { group: { by: 'room' }, sort: [{ by: 'name' }] },
    '',
    ['Chair', 'Sofa', "Älteres D'Arcy-Bett", 'lamp'],
  ],
])('a list shows rows %s', (_, options, searchText, expectedNames) => {
  const source = new DataSource<Item>({ ...options, search: ['name', 'room'] });
  source.set(items());
  source.search(searchText);
  expect(source.visibleRows.map(({ name }) => name)).toEqual(expectedNames);
});

test('setting rows draws a list once, and the rows stay the objects of the caller', () => {
  const source = new DataSource<Item>({ group: { by: 'room' } });
  const groupCounts: number[] = [];
  const stop = effect(() => void groupCounts.push(source.groups.length));
  const rows = items();
  source.set(rows);
  stop();
  expect(groupCounts).toEqual([0, 2]);
  expect(source.rows[1]).toBe(rows[1]);
});

test('a list stays sorted when rows are added, changed and removed, and a changed row stays selected', () => {
  const source = new DataSource<Item>({ group: { by: 'room' }, sort: [{ by: 'name' }], key: ({ name }) => name });
  source.set(items());
  source.select(items()[1]);
  source.upsert({ name: 'Desk', room: 'Attic', number: '1' });
  source.upsert({ name: 'Sofa', room: 'Kitchen', number: '2' });
  source.remove(items()[0]!);
  expect(source.visibleRows.map(({ name }) => name)).toEqual(['Chair', 'Desk', "Älteres D'Arcy-Bett", 'Sofa']);
  expect(source.selected?.number).toBe('2');
});

test('rows that arrive late replace neither newer rows nor a cleared list', async () => {
  const source = new DataSource<Item>();
  const readLate = () => new Promise<Item[]>((resolve) => setTimeout(resolve, 0, items()));
  await Promise.all([source.load(readLate()), source.load(Promise.resolve([]))]);
  expect(source.rows).toEqual([]);
  await Promise.all([source.load(readLate()), source.clear()]);
  expect(source.isLoaded).toBe(false);
});

test('a change that is made during a load is still there after the load', async () => {
  const source = new DataSource<Item>({ key: ({ name }) => name });
  const loading = source.load(Promise.resolve(items().slice(0, 2)));
  source.upsert({ name: 'Sofa', room: 'Hall', number: '9' });
  source.remove(items()[0]!);
  await loading;
  expect(source.rows).toEqual([{ name: 'Sofa', room: 'Hall', number: '9' }]);
});
