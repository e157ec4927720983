import { signal } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { storage } from '#device/storage';
import { getBufferList } from '#session/codes';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';
import { button } from '../controls/commands';
import { richText } from '../controls/richText';
import { shell } from '../shell/shellState';
import { modals } from './modals';

const STORED = 'helpList';
const ALL = ',all,';

/** The help asked for last, shown or not; without a title of its own it has the page's. */
const last = signal<{ screen: string; title?: string; withAnswers?: boolean }>({ screen: '' });

const dismissed = () => storage.get(STORED) ?? '';
const entryOf = (screen: string) => `,${screen},`;
const isWanted = (screen: string) => ![ALL, entryOf(screen)].some((entry) => dismissed().includes(entry));

const dismiss = (entry: string): void => storage.set(STORED, dismissed() + entry);

/** The office's own words for this screen, if it has written any. */
const wordsOn = (screen: string): string | undefined =>
  screen && getBufferList('Help').find(({ ccode, cdesc }) => ccode === screen || cdesc === screen)?.ccomments;

function helpText(screen: string) {
  const words = wordsOn(screen);
  return words ? richText(toHtml(translate(words))) : translate('There is no help for this page yet.');
}

const answers = (close: () => void) => {
  const answer = (text: string, run?: () => void, primary = false) =>
    button({ text, primary, run: () => [run?.(), close()] }, 'wide');
  return html`
    ${answer('Thanks, I understand', helpScreen.closeHelp, true)}
    ${answer('Show me next time')}
    ${answer("Don't show me any more help", helpScreen.closeAll)}`;
};

function open(): void {
  const { screen, title, withAnswers } = last.value;
  void modals.show((close) => ({
    id: 'helpModal',
    title: title ? `${translate(title)} ${translate('Help')}` : 'Help',
    content: html`<div class="helpText">${helpText(screen)}</div>${withAnswers ? answers(close) : nothing}`,
  }));
}

/** The help page of a screen, and the list of those that the user doesn't want to see again. */
export const helpScreen = {
  /**
   * Shows a screen's help unless the user has had enough of it. With `true` it shows in any case; with `false` it is
   * only remembered, for `forceShow`.
   */
  showHelp(screen: string, title = '', force?: boolean): void {
    last.value = { screen, title, withAnswers: force !== true };
    if (screen && (force ?? isWanted(screen))) open();
  },

  /** What was named for the page before says nothing about the next. */
  clearRequest: (): void => helpScreen.showHelp('', '', false),

  /** A page's own help gives way to the one that was named on the way to it, where the office has written that. */
  setPageHelp(screen: string): void {
    if (!wordsOn(last.peek().screen)) last.value = { screen };
  },

  /** The help asked for last, without the questions under it. */
  forceShow: (): void => helpScreen.showHelp(last.value.screen, last.value.title ?? shell.title, true),

  closeHelp: (): void => dismiss(entryOf(last.value.screen)),
  closeAll: (): void => dismiss(ALL),
  resetHelp: (): void => storage.set(STORED, ''),
};
