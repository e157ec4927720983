import type { Group, SourceOptions } from '#core/view/lists/dataSource';
import type { Code } from '#database/rows';

type HelpRecord = Pick<Code, 'tableID' | 'ckeyaction' | 'cprogram' | 'csort' | 'cdesc' | 'ccomments' | 'cmethod'>;

/** A record in one of its sections. */
export type HelpEntry = HelpRecord & { id: string };

/** A line of the list: the header of a section, or an entry beneath it. */
export interface HelpRow {
  id: string;
  section: string;
  entry?: HelpEntry;
  isOpen: boolean;
}

export const helpListOptions: SourceOptions<HelpRecord> = { group: { by: 'cprogram' }, sort: [{ by: 'csort' }] };

export const splitBySection = (records: readonly HelpRecord[]): HelpEntry[] =>
  records.flatMap((record) =>
    record.cprogram.split(',').map((cprogram, place) => ({ ...record, cprogram, id: `${record.tableID}_${place}` })),
  );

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
