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
  /** How the log names these records. */
  label: string;
  /** The office's key: by it, and nothing else, a received row finds its local copy. */
  key: I;
  /** The filter keys of this table; `mid`, `tid`, the job number and the date range come with the frame. */
  filter?: { readonly [P in K]: FilterRule<T> };
  /** Keys that ask for the same: of each group only the first with a value counts. */
  synonyms?: readonly (readonly string[])[];
  /** What is asked although no key says so. */
  implicitCondition?: (filter: FilterValues) => Condition<T> | undefined;
  /** The column of `start` and `end` where the filter names none. */
  dateField?: Column<T>;
  sort?: Sorting<T> | ((filter: FilterValues) => Sorting<T>);
}

export interface ReadOptions<T extends TableName, C extends Column<T> = Column<T>> extends Sorting<T> {
  /** Only these columns, each combination once: name `tableID` among them where every row counts. */
  fields?: readonly C[];
}

export type SelectedRow<T extends TableName, C extends Column<T> = Column<T>> = Pick<
  RowList<T>[number],
  C | 'groupId' | 'intSort'
>;

/**
 * The module of one table. A whole one reads:
 *
 *     export const waybill = record('Waybill', {
 *       label: 'Waybill',
 *       key: 'waybillid',
 *       filter: { type: 'wtype', desc: 'wdesc' },
 *     });
 *
 * Operations of its own stand beside those of the frame: `{ ...frame, addCosts }`.
 *
 * A new table begins in `xml/datamap.xml`, and `npm run types` gives its columns their types. Its changes reach the
 * office once it stands in `syncTables`; if it is to leave the device with its job, name it in `removalUpkeep.ts` too.
 */
export function createRecordModule<T extends TableName, I extends Column<T>, K extends string = never>(
  table: T,
  definition: Definition<T, K, I>,
) {
  type ThisFilter = Filter<T, K | I>;
  const { label, key, synonyms = [], implicitCondition, dateField, sort } = definition;
  const job = 'rpidnumber' as Column<T>;
  const rowId = 'tableID' as Column<T>;
  const rules: Record<string, FilterRule<T>> = {
    mid: key,
    [key]: key,
    tid: rowId,
    rp: job,
    rpidnumber: job,
    start: createDateRule('gte', dateField),
    end: createDateRule('lte', dateField),
    ...definition.filter,
  };
  const known = new Set([...Object.keys(rules), 'dateField', 'conditions', 'getLast']);
  const sameKeys = [['mid', key], ['rp', 'rpidnumber'], ...synonyms];

  function conditions(filter: ThisFilter): ConditionList<T> {
    const values = filter as FilterValues;
    const asked = (name: string) => !['undefined', 'function'].includes(typeof values[name]);
    const unknown = Object.keys(values).find((name) => asked(name) && !known.has(name));
    if (unknown) throw new Error(`${table} can't be asked for "${unknown}": its record module has no such key.`);
    const repeated = new Set(sameKeys.flatMap((names) => names.filter(asked).slice(1)));
    const names = Object.keys(rules).filter((name) => asked(name) && !repeated.has(name));
    return combineConditions([
      ...names.map((name) => createCondition(rules[name] as FilterRule<T>, values[name], values)),
      implicitCondition?.(values),
      filter.conditions,
    ]);
  }

  function sorting(filter: ThisFilter): Sorting<T> | undefined {
    if (typeof sort === 'function') return sort(filter as FilterValues);
    return filter.getLast ? { ...sort, order: 'tableID desc', limit: filter.getLast } : sort;
  }

  /** From filter to description, without reading: `database.many` takes a thousand of these at once. */
  function query(filter: ThisFilter | ConditionList<T> = [], options: ReadOptions<T> = {}): QuerySpec<T> {
    const isList = (asked: typeof filter): asked is ConditionList<T> => Array.isArray(asked);
    return {
      table,
      conditions: isList(filter) ? filter : conditions(filter),
      ...sorting(isList(filter) ? ({} as ThisFilter) : filter),
      ...options,
    };
  }

  /** The one place that reads. */
  const get = <C extends Column<T> = Column<T>>(
    filter?: ThisFilter | ConditionList<T>,
    options?: ReadOptions<T, C>,
  ): Promise<SelectedRow<T, C>[]> => database.q(query(filter, options));

  const by =
    (name: Column<T>) =>
    <C extends Column<T> = Column<T>>(id: FilterValue, options?: ReadOptions<T, C>) =>
      get([{ name, op: 'key', val: id }], options);

  return {
    table,
    query,
    get,
    getByMid: by(key),
    getByTid: by(rowId),
    getByRp: by(job) as 'rpidnumber' extends Column<T> ? ReturnType<typeof by> : never,

    /** The first row of each id, in the order of the ids; nothing in the place of one without a row. */
    getByTids: async (ids: readonly FilterValue[]) =>
      (await database.queryMany(ids.map((id) => query([{ name: rowId, op: 'key', val: id }])))).map(([row]) => row),

    /** Row ids of the local copies of received rows, by the office's key. A row without a key has no copy. */
    findLocalIds: (keys: readonly (string | number)[], column: Column<T> = key) =>
      database.findLocalIds(table, column, keys),

    /** A new filter record: what it is given, completed by the defaults. */
    wrapper: (given?: ThisFilter, defaults?: ThisFilter) => ({ ...defaults, ...given }) as ThisFilter,

    /** Answers the row ids. */
    save: (rows: SaveRow<T> | readonly SaveRow<T>[], options?: SaveOptions) => database.save(table, rows, options),
    del: (id: DeleteId, options?: DeleteOptions<T>) => database.del(table, id, options),

    /** Ends a chain: logs the failure, shows nothing. */
    err: database.err(label),
  };
}
