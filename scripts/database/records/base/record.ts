import {
  type Column,
  type ConditionList,
  type DeleteId,
  type DeleteOptions,
  database,
  type QuerySpec,
  type RowList,
  type SaveOptions,
  type SaveRow,
  type TableName,
} from '#database/database';
import {
  type Condition,
  combineConditions,
  createCondition,
  createDateRule,
  type Filter,
  type FilterRule,
  type FilterValue,
  type FilterValues,
} from './filter';

export type Sorting<T extends TableName> = Pick<QuerySpec<T>, 'order' | 'intSort' | 'limit'>;

interface Definition<T extends TableName, K extends string, I extends Column<T>> {
  /** What the rows are called when an error is logged. */
  label: string;
  /** The column with the server's key. */
  key: I;
  /** The keys by which callers can search, besides those that all tables have (`Filter`). */
  filter?: { readonly [P in K]: FilterRule<T> };
  /** Groups of keys with the same meaning. If a filter has several keys of a group, only the first counts. */
  synonyms?: readonly (readonly string[])[];
  /** Is added to each filter, but not to a list of conditions. */
  implicitCondition?: (filter: FilterValues) => Condition<T> | undefined;
  /** The column for `start` and `end`, unless the filter names another one. */
  dateField?: Column<T>;
  sort?: Sorting<T> | ((filter: FilterValues) => Sorting<T>);
}

export interface ReadOptions<T extends TableName, C extends Column<T> = Column<T>> extends Sorting<T> {
  /** Reads only these columns. Rows with the same values are returned once. To get every row, include `tableID`. */
  fields?: readonly C[];
}

export type SelectedRow<T extends TableName, C extends Column<T> = Column<T>> = Pick<
  RowList<T>[number],
  C | 'groupId' | 'intSort'
>;

/**
 * Creates the module of a table, with functions that read and save its rows. A simple one looks like this:
 *
 *     export const waybill = createRecordModule('Waybill', {
 *       label: 'Waybill',
 *       key: 'waybillid',
 *       filter: { type: 'wtype', desc: 'wdesc' },
 *     });
 *
 * A table with functions of its own adds them: `{ ...costLineRecords, addCosts }`.
 *
 * For a new table, first add it to `xml/datamap.xml` and run `npm run types`, which creates the types of its columns.
 * To send its changes to the server, add it to `syncTables`. If its rows should be deleted together with their job,
 * also add it to `removalUpkeep.ts`.
 */
export function createRecordModule<T extends TableName, I extends Column<T>, K extends string = never>(
  table: T,
  definition: Definition<T, K, I>,
) {
  type TableFilter = Filter<T, K | I>;
  const { label, key, synonyms = [], implicitCondition, dateField, sort } = definition;
  const jobColumn = 'rpidnumber' as Column<T>;
  const rowIdColumn = 'tableID' as Column<T>;
  const rules: Record<string, FilterRule<T>> = {
    mid: key,
    [key]: key,
    tid: rowIdColumn,
    rp: jobColumn,
    rpidnumber: jobColumn,
    start: createDateRule('gte', dateField),
    end: createDateRule('lte', dateField),
    ...definition.filter,
  };
  const allowedKeys = new Set([...Object.keys(rules), 'dateField', 'conditions', 'getLast']);
  const allSynonyms = [['mid', key], ['rp', 'rpidnumber'], ...synonyms];

  function createConditions(filter: TableFilter): ConditionList<T> {
    const values = filter as FilterValues;
    // The methods of a filter, such as `setStart`, are no keys.
    const isGiven = (name: string) => !['undefined', 'function'].includes(typeof values[name]);
    const unknownKey = Object.keys(values).find((name) => isGiven(name) && !allowedKeys.has(name));
    if (unknownKey) throw new Error(`${table} can't be asked for "${unknownKey}": its record module has no such key.`);
    const repeatedKeys = new Set(allSynonyms.flatMap((names) => names.filter(isGiven).slice(1)));
    const usedKeys = Object.keys(rules).filter((name) => isGiven(name) && !repeatedKeys.has(name));
    return combineConditions([
      ...usedKeys.map((name) => createCondition(rules[name] as FilterRule<T>, values[name], values)),
      implicitCondition?.(values),
      filter.conditions,
    ]);
  }

  function getSorting(filter: TableFilter): Sorting<T> | undefined {
    if (typeof sort === 'function') return sort(filter as FilterValues);
    return filter.getLast ? { ...sort, order: 'tableID desc', limit: filter.getLast } : sort;
  }

  /** Doesn't run the query. `database.queryMany` can run many of them at once. */
  function query(filter: TableFilter | ConditionList<T> = [], options: ReadOptions<T> = {}): QuerySpec<T> {
    const isConditionList = (given: typeof filter): given is ConditionList<T> => Array.isArray(given);
    return {
      table,
      conditions: isConditionList(filter) ? filter : createConditions(filter),
      ...getSorting(isConditionList(filter) ? ({} as TableFilter) : filter),
      ...options,
    };
  }

  const get = <C extends Column<T> = Column<T>>(
    filter?: TableFilter | ConditionList<T>,
    options?: ReadOptions<T, C>,
  ): Promise<SelectedRow<T, C>[]> => database.q(query(filter, options));

  const createReader =
    (name: Column<T>) =>
    <C extends Column<T> = Column<T>>(id: FilterValue, options?: ReadOptions<T, C>) =>
      get([{ name, op: 'key', val: id }], options);

  return {
    table,
    query,
    get,
    /** By the server's key. */
    getByMid: createReader(key),
    /** By the row ID. */
    getByTid: createReader(rowIdColumn),
    /** By the job number. */
    getByRp: createReader(jobColumn) as 'rpidnumber' extends Column<T> ? ReturnType<typeof createReader> : never,

    /** The rows have the order of their row IDs. For an ID without a row, the result contains undefined. */
    getByTids: async (ids: readonly FilterValue[]) =>
      (await database.queryMany(ids.map((id) => query([{ name: rowIdColumn, op: 'key', val: id }])))).map(
        ([row]) => row,
      ),

    /** Returns the row IDs by the server's keys. A row without a key is never found. */
    findLocalIds: (keys: readonly (string | number)[], column: Column<T> = key) =>
      database.findLocalIds(table, column, keys),

    /** Returns a filter. Missing values are taken from the defaults. */
    wrapper: (values?: TableFilter, defaults?: TableFilter) => ({ ...defaults, ...values }) as TableFilter,

    /** Returns the row IDs. */
    save: (rows: SaveRow<T> | readonly SaveRow<T>[], options?: SaveOptions) => database.save(table, rows, options),
    del: (id: DeleteId, options?: DeleteOptions<T>) => database.del(table, id, options),

    /** Only logs the error. For the `catch` of a promise, if the user doesn't need to know. */
    err: database.err(label),
  };
}
