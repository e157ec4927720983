import { effect } from '@preact/signals-core';
import { expect, test } from 'vitest';
import { DataSource, type SourceOptions } from './dataSource';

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

test.each<[string, SourceOptions<Item>, string, string[]]>([
  ['as they came', {}, '', ['lamp', 'Sofa', "Älteres D'Arcy-Bett", 'Chair']],
  ['texts as a reader expects', { sort: [{ by: 'name' }] }, '', ["Älteres D'Arcy-Bett", 'Chair', 'lamp', 'Sofa']],
  [
    'numbers by their size, then by name',
    { sort: [{ by: 'number', as: 'number', descending: true }, { by: 'name' }] },
    '',
    ['lamp', 'Chair', 'Sofa', "Älteres D'Arcy-Bett"],
  ],
  ['found whatever the case', {}, ' SOFA ', ['Sofa']],
  ['found without accents, and by the apostrophe of any keyboard', {}, 'alteres d’', ["Älteres D'Arcy-Bett"]],
  ['the first page of what was found', { sort: [{ by: 'name' }], pageSize: 1 }, 'kitchen', ["Älteres D'Arcy-Bett"]],
  [
    'groups in their order, sorted inside',
    { group: { by: 'room' }, sort: [{ by: 'name' }] },
    '',
    ['Chair', 'Sofa', "Älteres D'Arcy-Bett", 'lamp'],
  ],
])('a list shows rows %s', (_, options, search, names) => {
  const source = new DataSource<Item>({ ...options, search: ['name', 'room'] });
  source.set(items());
  source.search(search);
  expect(source.visibleRows.map(({ name }) => name)).toEqual(names);
});

test('a fill draws once, with the own objects of the caller', () => {
  const source = new DataSource<Item>({ group: { by: 'room' } });
  const drawn: number[] = [];
  const stop = effect(() => void drawn.push(source.groups.length));
  const rows = items();
  source.set(rows);
  stop();
  expect(drawn).toEqual([0, 2]);
  expect(source.rows[1]).toBe(rows[1]);
});

test('a row that is put, changed or removed stands where a new sort would put it, and keeps its mark', () => {
  const source = new DataSource<Item>({ group: { by: 'room' }, sort: [{ by: 'name' }], key: ({ name }) => name });
  source.set(items());
  source.select(items()[1]);
  source.upsert({ name: 'Desk', room: 'Attic', number: '1' });
  source.upsert({ name: 'Sofa', room: 'Kitchen', number: '2' });
  source.remove(items()[0]!);
  expect(source.visibleRows.map(({ name }) => name)).toEqual(['Chair', 'Desk', "Älteres D'Arcy-Bett", 'Sofa']);
  expect(source.selected?.number).toBe('2');
});

test('a late answer covers neither a newer one nor a cleared list', async () => {
  const source = new DataSource<Item>();
  const late = () => new Promise<Item[]>((resolve) => setTimeout(resolve, 0, items()));
  await Promise.all([source.load(late()), source.load(Promise.resolve([]))]);
  expect(source.rows).toEqual([]);
  await Promise.all([source.load(late()), source.clear()]);
  expect(source.isLoaded).toBe(false);
});

test('rows that were read before a change do not take it back', async () => {
  const source = new DataSource<Item>({ key: ({ name }) => name });
  const loading = source.load(Promise.resolve(items().slice(0, 2)));
  source.upsert({ name: 'Sofa', room: 'Hall', number: '9' });
  source.remove(items()[0]!);
  await loading;
  expect(source.rows).toEqual([{ name: 'Sofa', room: 'Hall', number: '9' }]);
});
