import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import type { PageEvent } from '#core/view/pages/page';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { createHelpRows, type HelpEntry, type HelpRow, helpListOptions, splitBySection } from './helpEntries';

const state = createState({ kind: 'Overview' });
const entries = new DataSource<HelpEntry>({ ...helpListOptions, search: ['cdesc', 'ccomments'], key: ({ id }) => id });
/** The rows that are visible now. */
const lines = new DataSource<HelpRow>({ key: ({ id }) => id });
const openSections = new ReactiveSet<string>();
const openTips = new ReactiveSet<string>();

/** "Overview" are the articles, and "HowTo" the tips. */
function load(kind: string): Promise<void> {
  state.kind = kind;
  openTips.clear();
  return entries.load(code.get({ type: 'Help', keyAction: kind }).then(splitBySection));
}

function updateLines(): void {
  const isOpen = (section: string) => entries.searchText !== '' || openSections.has(section);
  if (entries.isLoaded) lines.set(createHelpRows(entries.groups, isOpen, (id) => openTips.has(id)));
}

function open({ section, entry }: HelpRow): unknown {
  if (!entry) return entries.searchText || openSections.toggle(section);
  if (entry.ckeyaction === 'HowTo') return openTips.toggle(entry.id);
  return navigate.toPageWith('helpDetails.html', () => bb.set('helpID', entry.tableID));
}

const tabCommand = (text: string, kind: string): Command => ({
  text,
  pressed: () => state.kind === kind,
  run() {
    openSections.clear();
    return load(kind);
  },
});

/** Open sections stay open while the user reads an article. */
export const helpForm = {
  entries,
  lines,
  tabs: [tabCommand('Overview', 'Overview'), tabCommand('How to', 'HowTo')],
  open,
  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    if (!isReturn) entries.search('');
    await load(params.type === 'HowTo' ? 'HowTo' : 'Overview');
    visit.addEffect(updateLines);
  },
  hide: (): void => lines.clear(),
  reset: (): void => openSections.clear(),
};
