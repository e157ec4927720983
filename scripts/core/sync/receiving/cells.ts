import type { DataMap } from '#database/map/dataMap';
import { translate } from '#database/map/syncTables';
import { answer, type Cells, day, flag, isDay, isoDay, key, mark, minutes, type Reader, time } from './cellKinds';
import type { Figures } from './figures';

/** By the words of the data map. */
const readers: Readonly<Record<string, Reader | undefined>> = { key, mark, day, minutes, flag, answer };

interface Column {
  name: string;
  read?: Reader;
  figure?: 'money' | 'measure';
  /** Where the same day stands as databases compare it. */
  iso?: string;
  /** Where that day stands as people read it. */
  day?: string;
}

/** By their names in small letters. */
function columnsOf({ tables, traits }: DataMap, table: string): Map<string, Column> {
  const names = Object.keys(tables[translate(table)] ?? tables[table] ?? {});
  const byName = new Map(names.map((name) => [name.toLowerCase(), name]));
  const readerOf = (name: string): Reader | undefined => {
    if (name !== 'ciso' && name.endsWith('iso')) return isoDay;
    if (byName.has(`${name}iso`)) return day;
    if (name.startsWith('rcmarkoff')) return flag;
    return readers[traits[name]?.is ?? ''] ?? (/time\d*$/.test(name) ? time : undefined);
  };
  const columnOf = (name: string): Column => ({
    name: byName.get(name)!,
    read: readerOf(name),
    figure: (['money', 'measure'] as const).find((figure) => figure === traits[name]?.is),
    iso: byName.get(`${name}iso`),
    day: byName.get(name.replace(/iso$/, '')),
  });
  return new Map([...byName.keys()].map((name) => [name, columnOf(name)]));
}

/** Of other codes, these columns hold a page or a unit. */
const answering: Readonly<Record<string, Reader | undefined>> = {
  Setting: answer,
  Rating: answer,
  'Status Update': answer,
  SysParam: (text) => answer(text).replace(/^(Y|N)(es|o)$/, '$1'),
};

/** Says the day as databases compare it. One that can't be read says nothing: that which is stored stays. */
function setDay(row: Cells, column: string, day: string): void {
  const iso = isoDay(day);
  if (isDay(iso)) row[column] = iso;
  else delete row[column];
}

/**
 * Leaves in a row what is a column of its table, whatever its letters, in the form of this device. Codes and messages stay
 * whole. A reply may hold thousands of rows: each cell is looked at once, and each name too.
 */
export function cellReader(map: DataMap, table: string, figures: Figures): (row: Cells) => void {
  const columns = columnsOf(map, table).set('tableid', { name: 'tableID' });
  const isWhole = !map.tables[translate(table)];
  const known = new Map<string, Column | undefined>();
  const columnOf = (name: string): Column | undefined => {
    if (!known.has(name)) known.set(name, columns.get(name.toLowerCase()) ?? (isWhole ? { name } : undefined));
    return known.get(name);
  };
  const read = ({ name, read, figure }: Column, row: Cells, text: string): string =>
    read ? read(text) : figure ? figures.read(row, name, text, figure === 'money') : text;
  return (row) => {
    for (const [name, cell] of Object.entries(row)) {
      const column = columnOf(name);
      if (column?.name !== name) delete row[name];
      if (!column || typeof cell === 'object') continue;
      // Stored cells are texts, and are compared as such. Columns of a fixed width are filled up with blanks; a list that
      // goes on has one of its own.
      const whole = String(cell);
      const text = whole.endsWith(' ') && !whole.endsWith(', ') ? whole.trimEnd() : whole;
      const value = text && read(column, row, text);
      row[column.name] = value;
      if (column.iso && text && !row[column.iso]) setDay(row, column.iso, value);
      if (column.read === isoDay && !isDay(value)) setDay(row, column.name, String(row[column.day ?? ''] || value));
    }
    const readAnswer = answering[row.ctype ?? ''];
    for (const name of readAnswer ? ['cvalue', 'ckeyaction', 'cprogram'] : [])
      if (row[name]) row[name] = readAnswer!(String(row[name]));
  };
}
