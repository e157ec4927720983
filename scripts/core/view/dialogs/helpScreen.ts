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

const STORAGE_KEY = 'helpList';
/** Stored if the user doesn't want to see any help. */
const ALL_SCREENS = ',all,';

/**
 * The help that was requested last, whether it was shown or not. Without a title, it has the title of the page. With
 * `canBeDismissed`, the user is asked whether they want to see it again.
 */
const requestedHelp = signal<{ screen: string; title?: string; canBeDismissed?: boolean }>({ screen: '' });

/** Such as ",jobs,,inventory,". */
const getDismissedScreens = () => storage.get(STORAGE_KEY) ?? '';
const entryOf = (screen: string) => `,${screen},`;

function isHelpWanted(screen: string): boolean {
  const dismissedScreens = getDismissedScreens();
  return !dismissedScreens.includes(ALL_SCREENS) && !dismissedScreens.includes(entryOf(screen));
}

const dismiss = (entry: string): void => storage.set(STORAGE_KEY, getDismissedScreens() + entry);

const getOfficeHelp = (screen: string): string | undefined =>
  screen &&
  getBufferList('Help').find(({ ccode: code, cdesc: title }) => code === screen || title === screen)?.ccomments;

function helpText(screen: string) {
  const officeHelp = getOfficeHelp(screen);
  return officeHelp ? richText(toHtml(translate(officeHelp))) : translate('There is no help for this page yet.');
}

const answerButtons = (close: () => void) => {
  const answerButton = (text: string, rememberAnswer: () => void, primary = false) => {
    const run = () => {
      rememberAnswer();
      close();
    };
    return button({ text, primary, run }, 'wide');
  };
  return html`
    ${answerButton('Thanks, I understand', helpScreen.closeHelp, true)}
    ${answerButton('Show me next time', () => {})}
    ${answerButton("Don't show me any more help", helpScreen.closeAll)}`;
};

function openHelp(): void {
  const { screen, title, canBeDismissed } = requestedHelp.value;
  void modals.show((close) => ({
    id: 'helpModal',
    title: title ? `${translate(title)} ${translate('Help')}` : 'Help',
    content: html`<div class="helpText">${helpText(screen)}</div>${canBeDismissed ? answerButtons(close) : nothing}`,
  }));
}

export const helpScreen = {
  /**
   * Doesn't show help that the user has dismissed, unless `force` is true. If `force` is false, only remembers the
   * screen, so that `forceShow` can show its help when the user asks for it.
   */
  showHelp(screen: string, title = '', force?: boolean): void {
    requestedHelp.value = { screen, title, canBeDismissed: force !== true };
    if (screen && (force ?? isHelpWanted(screen))) openHelp();
  },

  clearRequest: (): void => helpScreen.showHelp('', '', false),

  /** If the menu entry that has opened the page has a help text of its own, that text comes first. */
  setPageHelp(screen: string): void {
    if (!getOfficeHelp(requestedHelp.peek().screen)) requestedHelp.value = { screen };
  },

  /** Shows the help that was requested last. */
  forceShow: (): void =>
    helpScreen.showHelp(requestedHelp.value.screen, requestedHelp.value.title ?? shell.title, true),

  /** Remembers that the user doesn't want to see the current help text again, unless they ask for it. */
  closeHelp: (): void => dismiss(entryOf(requestedHelp.value.screen)),
  /** Remembers that the user doesn't want to see any help text, unless they ask for it. */
  closeAll: (): void => dismiss(ALL_SCREENS),
  /** All dismissed help texts appear again. */
  resetHelp: (): void => storage.set(STORAGE_KEY, ''),
};
