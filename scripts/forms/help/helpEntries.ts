import type { DataSourceOptions, Group } from '#core/view/lists/dataSource';
import type { ReferenceData } from '#database/rows';

type HelpRecord = Pick<
  ReferenceData,
  'tableID' | 'ckeyaction' | 'cprogram' | 'csort' | 'cdesc' | 'ccomments' | 'cmethod'
>;

/** A text that belongs to several sections has an entry in each, with its own ID. */
export type HelpEntry = HelpRecord & { id: string };

/** Without an entry, the row is the header of a section. */
export interface HelpRow {
  id: string;
  section: string;
  entry?: HelpEntry;
  isOpen: boolean;
}

export const helpListOptions: DataSourceOptions<HelpRecord> = { group: { by: 'cprogram' }, sort: [{ by: 'csort' }] };

export const splitBySection = (records: readonly HelpRecord[]): HelpEntry[] =>
  records.flatMap((record) => {
    const { cprogram: sections, tableID } = record;
    return sections.split(',').map((section, index) => ({ ...record, cprogram: section, id: `${tableID}_${index}` }));
  });

export const createHelpRows = (
  groups: readonly Group<HelpEntry>[],
  isSectionOpen: (name: string) => boolean,
  isEntryOpen: (id: string) => boolean,
): HelpRow[] =>
  groups.flatMap(({ value: section = '', rows: entries }) => {
    const isOpen = isSectionOpen(section);
    const header = { id: `section ${section}`, section, isOpen };
    if (!isOpen) return [header];
    return [header, ...entries.map((entry) => ({ id: entry.id, section, entry, isOpen: isEntryOpen(entry.id) }))];
  });
