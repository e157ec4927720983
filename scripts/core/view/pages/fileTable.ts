/** Files that are fetched when they are first needed, by their paths: what `import.meta.glob` gives. */
export type FileTable = Record<string, () => Promise<unknown>>;

const nameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1).replace(/\.\w+$/, '');

/** The same files by their names, without folder and ending. */
export const filesByName = <T>(table: FileTable): Map<string, () => Promise<T>> =>
  new Map(Object.entries(table).map(([path, load]) => [nameOf(path), load as () => Promise<T>]));
