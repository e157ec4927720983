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
 * The help that was requested last, whether it was shown or not. Without a title, it has the title of the page.
 * `canBeDismissed` adds the buttons with which the user says whether they want to see it again.
 */
const requestedHelp = signal<{ screen: string; title?: string; canBeDismissed?: boolean }>({ screen: '' });

/** Returns the screens whose help the user doesn't want to see again, such as ",jobs,,inventory,". */
const getDismissedScreens = () => storage.get(STORAGE_KEY) ?? '';
const entryOf = (screen: string) => `,${screen},`;

/** Whether the user still wants to see the help of a screen by itself, when they open the screen. */
function isHelpWanted(screen: string): boolean {
  const dismissedScreens = getDismissedScreens();
  return !dismissedScreens.includes(ALL_SCREENS) && !dismissedScreens.includes(entryOf(screen));
}

const dismiss = (entry: string): void => storage.set(STORAGE_KEY, getDismissedScreens() + entry);

/** Returns the help text that the office has written for a screen. Its code or its title can be the screen's name. */
const getOfficeHelp = (screen: string): string | undefined =>
  screen &&
  getBufferList('Help').find(({ ccode: code, cdesc: title }) => code === screen || title === screen)?.ccomments;

function helpText(screen: string) {
  const officeHelp = getOfficeHelp(screen);
  return officeHelp ? richText(toHtml(translate(officeHelp))) : translate('There is no help for this page yet.');
}

/**
 * The buttons below a help text that has opened by itself. Each of them closes the text. Two of them also store what
 * the user doesn't want to see again: this text (`closeHelp`) or any help (`closeAll`).
 */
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

/** Opens the requested help in a dialog. */
function openHelp(): void {
  const { screen, title, canBeDismissed } = requestedHelp.value;
  void modals.show((close) => ({
    id: 'helpModal',
    title: title ? `${translate(title)} ${translate('Help')}` : 'Help',
    content: html`<div class="helpText">${helpText(screen)}</div>${canBeDismissed ? answerButtons(close) : nothing}`,
  }));
}

/** Shows the help texts of the screens, and remembers which of them the user doesn't want to see again. */
export const helpScreen = {
  /**
   * Shows the help of a screen, unless the user doesn't want to see it again. With `force`, always shows it. If `force`
   * is false, only remembers the screen, so that `forceShow` can show its help when the user asks for help.
   */
  showHelp(screen: string, title = '', force?: boolean): void {
    requestedHelp.value = { screen, title, canBeDismissed: force !== true };
    if (screen && (force ?? isHelpWanted(screen))) openHelp();
  },

  /** Forgets the help that was requested for the last page, because another page opens. */
  clearRequest: (): void => helpScreen.showHelp('', '', false),

  /**
   * Sets the help of the page that opens. If the menu entry that has opened the page has a help text of its own, that
   * text comes first.
   */
  setPageHelp(screen: string): void {
    if (!getOfficeHelp(requestedHelp.peek().screen)) requestedHelp.value = { screen };
  },

  /** Shows the help that was requested last, because the user has asked for help. */
  forceShow: (): void =>
    helpScreen.showHelp(requestedHelp.value.screen, requestedHelp.value.title ?? shell.title, true),

  /** Remembers that the user doesn't want to see the current help text again, unless they ask for it. */
  closeHelp: (): void => dismiss(entryOf(requestedHelp.value.screen)),
  /** Remembers that the user doesn't want to see any help text, unless they ask for it. */
  closeAll: (): void => dismiss(ALL_SCREENS),
  /** Forgets which help texts the user has dismissed, so that all of them appear again. */
  resetHelp: (): void => storage.set(STORAGE_KEY, ''),
};
