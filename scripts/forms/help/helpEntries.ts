import type { DataSourceOptions, Group } from '#core/view/lists/dataSource';
import type { Code } from '#database/rows';

type HelpRecord = Pick<Code, 'tableID' | 'ckeyaction' | 'cprogram' | 'csort' | 'cdesc' | 'ccomments' | 'cmethod'>;

/** A help text in one section. A text in several sections has an entry in each, with an ID of its own. */
export type HelpEntry = HelpRecord & { id: string };

/** A row of the list: the header of a section, or an entry below it. */
export interface HelpRow {
  id: string;
  section: string;
  entry?: HelpEntry;
  isOpen: boolean;
}

export const helpListOptions: DataSourceOptions<HelpRecord> = { group: { by: 'cprogram' }, sort: [{ by: 'csort' }] };

/**
 * Returns an entry for each section of each help text. The column `cprogram` lists the sections with commas between.
 */
export const splitBySection = (records: readonly HelpRecord[]): HelpEntry[] =>
  records.flatMap((record) =>
    record.cprogram.split(',').map((cprogram, index) => ({ ...record, cprogram, id: `${record.tableID}_${index}` })),
  );

/** Returns the rows of the help page: the headers of all sections, and the entries of those that are open. */
export const createHelpRows = (
  groups: readonly Group<HelpEntry>[],
  isSectionOpen: (name: string) => boolean,
  isTipOpen: (id: string) => boolean,
): HelpRow[] =>
  groups.flatMap(({ value: section = '', rows }) => {
    const isOpen = isSectionOpen(section);
    const entries = isOpen ? rows.map((entry) => ({ id: entry.id, section, entry, isOpen: isTipOpen(entry.id) })) : [];
    return [{ id: `section ${section}`, section, isOpen }, ...entries];
  });
