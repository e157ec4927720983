import type { Column, QueryCondition } from '#database/reading/query';
import type { TableName } from '#database/rows';

export interface SearchField<T extends TableName> {
  text: string;
  /** The column that is searched. */
  value: Column<T>;
  type?: 'text' | 'date' | 'lookup';
  /** Asks for a From and a To. */
  range?: boolean;
  /** The kind of code that the lookup lists. */
  code?: string;
  /** What the lookup enters: the code, unless this is "cdesc". */
  field?: 'ccode' | 'cdesc';
  /** In place of the lookup: answers what to enter, or nothing. */
  click?(): Promise<string | undefined>;
  icon?: string;
}

/** What stands in the inputs, by their names. */
export type SearchTexts = Readonly<Record<string, string | undefined>>;

/** What was entered, as conditions that must all hold. A From alone asks for just that; a To alone for nothing. */
export function conditionsOf<T extends TableName>(
  fields: readonly SearchField<T>[],
  texts: SearchTexts,
): QueryCondition<T>[] {
  return fields.flatMap(({ value: name, type, range }, place): QueryCondition<T>[] => {
    const val = texts[range ? `searchFrom${place}` : `search${place}`];
    const to = texts[`searchTo${place}`];
    if (!val) return [];
    if (range && to)
      return [
        { name, op: 'gte', val },
        { name, op: 'lte', val: to },
      ];
    return [{ name, op: range || type === 'lookup' || type === 'date' ? 'eq' : 'co', val }];
  });
}
