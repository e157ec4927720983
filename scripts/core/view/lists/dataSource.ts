import { computed, signal } from '@preact/signals-core';

/** What `lists.setList` notes on each row: its position from 1, and the text that the search box looks through. */
export type Listed<T> = T & { recIndex?: number; dbsearch?: string };

export interface SortKey<T> {
  by: keyof T & string;
  /** Texts compare as a reader expects, whatever their case. */
  as?: 'text' | 'number';
  descending?: boolean;
}

export interface SourceOptions<T> {
  sort?: SortKey<T>[];
  /** Rows with the same value stand together under a header. */
  group?: SortKey<T>;
  /** Only the first rows show, after filter and sort. */
  pageSize?: number;
}

export interface Group<T> {
  /** What the rows have in common; nothing in a list without groups. */
  value?: string;
  rows: Listed<T>[];
}

const collator = new Intl.Collator();

const compareBy =
  <T>({ by, as, descending }: SortKey<T>) =>
  (a: T, b: T): number => {
    const order =
      as === 'number'
        ? (Number(a[by]) || 0) - (Number(b[by]) || 0)
        : collator.compare(String(a[by] ?? ''), String(b[by] ?? ''));
    return descending ? -order : order;
  };

function sorted<T>(rows: T[], keys: SortKey<T>[]): T[] {
  if (!keys.length) return rows;
  const comparers = keys.map(compareBy);
  return [...rows].sort((a, b) => {
    for (const compare of comparers) {
      const order = compare(a, b);
      if (order) return order;
    }
    return 0;
  });
}

function grouped<T>(rows: Listed<T>[], column: keyof T): Group<T>[] {
  const groups = new Map<string, Listed<T>[]>();
  for (const row of rows) {
    const value = String(row[column] ?? '');
    const group = groups.get(value);
    if (group) group.push(row);
    else groups.set(value, [row]);
  }
  return [...groups].map(([value, members]) => ({ value, rows: members }));
}

/**
 * The rows behind a list: the caller's own objects, never copies. The lists that show them follow every change.
 *
 *     const jobs = new DataSource<Removal>({ sort: [{ by: 'rsminspectioniso', descending: true }], pageSize: 20 });
 */
export class DataSource<T extends object> {
  readonly #all = signal<Listed<T>[] | undefined>(undefined);
  readonly #options = signal<SourceOptions<T>>({});
  readonly #search = signal('');
  /** Apart from the groups, so that typing in the search box doesn't sort all rows again. */
  readonly #sorted = computed(() => this.#sort());
  readonly #groups = computed(() => this.#find());

  constructor(options: SourceOptions<T> = {}) {
    this.#options.value = options;
  }

  #sort(): Listed<T>[] {
    const { sort = [], group } = this.#options.value;
    return sorted(this.rows, group ? [group, ...sort] : sort);
  }

  #find(): Group<T>[] {
    const { group, pageSize } = this.#options.value;
    const search = this.#search.value.trim().toLowerCase();
    const found = this.#sorted.value.filter((row) => !search || row.dbsearch?.toLowerCase().includes(search));
    const rows = found.slice(0, pageSize);
    return group ? grouped(rows, group.by) : [{ rows }];
  }

  /** All rows, in the order in which they came. */
  get rows(): Listed<T>[] {
    return this.#all.value ?? [];
  }

  /** Whether rows have been given, be it none: before that, an empty list doesn't say why it is empty. */
  get isFilled(): boolean {
    return this.#all.value !== undefined;
  }

  /** What the lists show: found, sorted, grouped and cut to the first page. */
  get groups(): Group<T>[] {
    return this.#groups.value;
  }

  get view(): Listed<T>[] {
    return this.groups.flatMap((group) => group.rows);
  }

  get searchText(): string {
    return this.#search.value;
  }

  replace(rows: T[]): void {
    this.#all.value = rows;
  }

  add(row: T): void {
    this.#all.value = [...this.rows, row];
  }

  clear(): void {
    this.#all.value = undefined;
  }

  /** Draws the rows again after the caller has changed some of them. */
  refresh(): void {
    this.#all.value &&= [...this.#all.value];
  }

  /** Shows only rows whose search text holds this one; the empty text shows all. */
  search(text: string): void {
    this.#search.value = text;
  }

  /** Changes the order, the groups or the page size, and leaves the rest as it was. */
  arrange(options: SourceOptions<T>): void {
    this.#options.value = { ...this.#options.value, ...options };
  }
}
