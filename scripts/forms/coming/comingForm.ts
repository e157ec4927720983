import { visited } from '#core/navigation/history/visited';
import { navigate } from '#core/navigation/navigate';
import { readAddress } from '#core/view/pages/address';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import { bb } from '#session/bb';
import { getBufferList } from '#session/codes';
import { drawable } from '#session/current';
import type { CodeRow } from '#session/rows';

export const state = drawable({ title: '', icon: '' });

/** The menu entry that leads here: the one that was tapped, or of several the one that says most about the page. */
function entryOf(name: string, params: PageQuery): CodeRow | undefined {
  const codes = getBufferList('Menu');
  const wishes = (code: CodeRow) => Object.entries(readAddress(code.ckeyaction).params);
  const tapped = bb.get('parentmenucode');
  if (tapped) return codes.find(({ ccode }) => ccode === tapped);
  return codes
    .filter((code) => readAddress(code.ckeyaction).name === name)
    .filter((code) => wishes(code).every(([key, value]) => params[key] === value))
    .toSorted((a, b) => wishes(b).length - wishes(a).length)[0];
}

/** "diarySummary" reads "Diary summary". */
const inWords = (name: string): string =>
  name.charAt(0).toUpperCase() + name.slice(1).replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);

/** Stands in for a page that is still to be built. */
export const comingForm = {
  show({ visit }: PageEvent): void {
    const { name, params } = readAddress(navigate.getCurrent());
    const { cdesc, cmethod = 'tools' } = entryOf(name, params) ?? {};
    Object.assign(state, { title: bb.get('parentmenu') || cdesc || inWords(name), icon: cmethod });
    visit.setWorkflow({ complete: () => navigate.finishTask().then(() => true) });
  },

  /** The way the user came; who started here has none. */
  goBack: (): unknown => (visited.all().length > 1 ? navigate.goBack() : navigate.toPage('home.html')),

  /** There is nothing to do on it, so the task that led here is done. */
  beforeHide: navigate.finishTask,
};
