import { translate } from '#session/language/translation';
import { actionSheet } from '../layers/actionSheet';
import { setRefresh } from '../shell/popupCircle';
import { DataSource, type Listed } from './dataSource';
import { bindList } from './list';
import { expansion } from './listExpansion';
import { selection } from './listSelection';

/** A column of the row, or of a record inside it. */
type SearchField<T> =
  (keyof T & string) | { [K in keyof T]: T[K] extends object ? keyof T[K] & string : never }[keyof T];

/** The values of these columns in the user's language, one behind the other: what a list's search box looks through. */
function getSearchFields<T extends object>(row?: T, fields?: readonly SearchField<T>[], sub?: keyof T): string {
  const record = (sub ? row?.[sub] : row) as Record<string, string | undefined> | undefined;
  return (fields ?? []).map((field) => translate(String(record?.[field] ?? ''))).join('');
}

/**
 * Replaces a source's rows in one redraw, and notes each row's position and search text on it.
 * `first` goes in front of them, such as an entry "All": it has neither.
 * Without rows, as after a failed read, the list is empty and doesn't say that there are none.
 */
function setList<T extends object>(
  source: DataSource<T> | undefined,
  rows: readonly T[] | undefined,
  fields?: readonly SearchField<T>[],
  sub?: keyof T,
  first?: T,
): void {
  if (!rows) {
    source?.clear();
    return;
  }
  const listed = rows as readonly Listed<T>[];
  listed.forEach((row, position) => {
    if (fields?.length) row.dbsearch = getSearchFields(row, fields, sub);
    row.recIndex = position + 1;
  });
  source?.replace(first ? [first, ...listed] : [...listed]);
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null;

/** Empties a data source, or those that stand in a list or a record; with `all`, also those one step further inside. */
function clear(target: unknown, all = false): void {
  if (target instanceof DataSource) target.clear();
  else if (isRecord(target)) {
    for (const member of Object.values(target)) if (all || member instanceof DataSource) clear(member);
  }
}

/** Everything that a screen does with its lists. */
export const lists = {
  setList,

  /** `setList` with the rows last, for use at the end of a promise chain. */
  set: <T extends object>(source: DataSource<T>, fields: readonly SearchField<T>[], rows: readonly T[]): void =>
    setList(source, rows, fields),

  /** Adds one row at the end; of a query's answer, the first row. */
  appendSingle<T extends object>(source?: DataSource<T>, value?: T | readonly T[]): void {
    const row = Array.isArray(value) ? value[0] : value;
    if (row) source?.add(row);
  },

  clear,
  getSearchFields,

  /** Unties a list from its rows, so that `templates.loadTemplates` can give it others. */
  removeLinks: (listId: string): void => bindList(listId),

  /** Scrolls an area back to its top and answers its height, which the style sheet gives it. */
  setHeight(area?: HTMLElement | null): number {
    area?.scrollTo(0, 0);
    return area?.clientHeight ?? 0;
  },

  ...selection,
  ...expansion,
  ...actionSheet,
  setRefresh,
};
