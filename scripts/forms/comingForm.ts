import { navigate } from '../core/navigation/navigate';
import { bb } from '../core/session/bb';
import { getBufferList } from '../core/session/codes';
import { drawable } from '../core/session/current';
import { readAddress } from '../core/view/pagesAddress';
import { shell } from '../core/view/shellState';
import { remcost } from '../database/records/remcost';

export const state = drawable({ title: '' });

/** What the office calls the page, in the menu that leads here. */
function titleOf(name: string): string {
  const code = getBufferList('Menu').find(({ ckeyaction }) => readAddress(ckeyaction).name === name);
  return bb.get<string>('parentmenu') || code?.cdesc || name;
}

/** Stands in for a page that is still to be built. */
export const comingForm = {
  show(): void {
    state.title = titleOf(readAddress(navigate.getCurrent()).name);
    shell.header = true;
    navigate.setTitle(state.title);
  },

  beforeHide: (): void => void remcost.confirmTask(false, bb.get<string>('WorkflowType')),
};
