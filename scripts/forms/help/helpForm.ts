import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import { Marks } from '#core/view/lists/marks';
import type { PageEvent } from '#core/view/pages/page';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { drawable } from '#session/current';
import { bySection, type HelpEntry, type HelpLine, inSections, linesOf } from './helpEntries';

const state = drawable({ kind: 'Overview' });
const entries = new DataSource<HelpEntry>({ ...bySection, search: ['cdesc', 'ccomments'], key: ({ id }) => id });
const lines = new DataSource<HelpLine>({ key: ({ id }) => id });
const openSections = new Marks<string>();
const openTips = new Marks<string>();

function load(kind: string): Promise<void> {
  state.kind = kind;
  openTips.clear();
  return entries.load(code.get({ type: 'Help', keyAction: kind }).then(inSections));
}

/** A search shows what it finds in every section, and leaves the sections as they were. */
function drawLines(): void {
  const isOpen = (section: string) => entries.searchText !== '' || openSections.has(section);
  if (entries.isFilled) lines.set(linesOf(entries.groups, isOpen, (id) => openTips.has(id)));
}

function open({ section, entry }: HelpLine): unknown {
  if (!entry) return entries.searchText || openSections.toggle(section);
  if (entry.ckeyaction === 'HowTo') return openTips.toggle(entry.id);
  return navigate.toPageWith('helpDetails.html', () => bb.set('helpID', entry.tableID));
}

const tab = (text: string, kind: string): Command => ({
  text,
  pressed: () => state.kind === kind,
  run() {
    openSections.clear();
    return load(kind);
  },
});

/** The office's articles and tips, in sections that stay open while an article is read. */
export const helpForm = {
  entries,
  lines,
  tabs: [tab('Overview', 'Overview'), tab('How to', 'HowTo')],
  open,
  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    if (!isReturn) entries.search('');
    await load(params.type === 'HowTo' ? 'HowTo' : 'Overview');
    visit.follow(drawLines);
  },
  hide: (): void => lines.clear(),
  reset: (): void => openSections.clear(),
};
