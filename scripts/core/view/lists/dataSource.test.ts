import { effect } from '@preact/signals-core';
import { expect, test } from 'vitest';
import { DataSource, type SourceOptions } from './dataSource';
import { lists } from './lists';

interface Item {
  name: string;
  room: string;
  number: string;
}

const items = (): Item[] => [
  { name: 'lamp', room: 'Kitchen', number: '10' },
  { name: 'Sofa', room: 'Attic', number: '9' },
  { name: 'Älteres Bett', room: 'Kitchen', number: '' },
  { name: 'Chair', room: 'Attic', number: '9' },
];

test.each<[string, SourceOptions<Item>, string, string[]]>([
  ['as they came', {}, '', ['lamp', 'Sofa', 'Älteres Bett', 'Chair']],
  ['texts as a reader expects', { sort: [{ by: 'name' }] }, '', ['Älteres Bett', 'Chair', 'lamp', 'Sofa']],
  [
    'numbers by their size, then by name',
    { sort: [{ by: 'number', as: 'number', descending: true }, { by: 'name' }] },
    '',
    ['lamp', 'Chair', 'Sofa', 'Älteres Bett'],
  ],
  ['found whatever the case', {}, ' SOFA ', ['Sofa']],
  ['the first page of what was found', { sort: [{ by: 'name' }], pageSize: 1 }, 'kitchen', ['Älteres Bett']],
  [
    'groups in their order, sorted inside',
    { group: { by: 'room' }, sort: [{ by: 'name' }] },
    '',
    ['Chair', 'Sofa', 'Älteres Bett', 'lamp'],
  ],
])('a list shows rows %s', (_, options, search, names) => {
  const source = new DataSource<Item>(options);
  lists.setList(source, items(), ['name', 'room']);
  source.search(search);
  expect(source.view.map(({ name }) => name)).toEqual(names);
});

test('a fill draws once, with the own objects of the caller', () => {
  const source = new DataSource<Item>({ group: { by: 'room' } });
  const drawn: number[] = [];
  const stop = effect(() => void drawn.push(source.groups.length));
  const rows = items();
  lists.setList(source, rows, ['name']);
  stop();
  expect(drawn).toEqual([0, 2]);
  expect(source.rows[1]).toBe(rows[1]);
  expect(rows[1]).toMatchObject({ recIndex: 2, dbsearch: 'Sofa' });
});

test('a first entry stands in front, without number and search text', () => {
  const source = new DataSource<Item>();
  const all: Item = { name: 'All', room: '', number: '' };
  lists.setList(source, items(), ['name'], undefined, all);
  expect(source.rows[0]).toEqual({ name: 'All', room: '', number: '' });
  expect(source.rows[1]?.recIndex).toBe(1);
  lists.setList(source, [], ['name'], undefined, all);
  expect(source.rows).toEqual([all]);
});

test('the search text can come from a record inside the row', () => {
  expect(
    lists.getSearchFields(
      { record: { ccode: 'A1', cdesc: 'Chair', cvalue: '' } },
      ['ccode', 'cvalue', 'cdesc'],
      'record',
    ),
  ).toBe('A1Chair');
});

test('one call empties all lists of a screen and leaves the rest alone', () => {
  const filled = () => {
    const source = new DataSource<Item>();
    lists.setList(source, items());
    return source;
  };
  const screen = {
    rows: filled(),
    more: [filled(), filled()],
    inner: { rows: filled() },
    title: 'Items',
    count: 3,
    none: null,
  };
  lists.clear(screen);
  expect([screen.rows, ...screen.more, screen.inner.rows].map(({ rows }) => rows.length)).toEqual([0, 4, 4, 4]);
  lists.clear(screen, true);
  expect([...screen.more, screen.inner.rows].map(({ rows }) => rows.length)).toEqual([0, 0, 0]);
  expect(screen).toMatchObject({ title: 'Items', count: 3 });
});
