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
 * `hasAnswers` adds the buttons with which the user says whether they want to see it again.
 */
const requestedHelp = signal<{ screen: string; title?: string; hasAnswers?: boolean }>({ screen: '' });

/** Returns the screens whose help the user doesn't want to see again, such as ",jobs,,inventory,". */
const getDismissedScreens = () => storage.get(STORAGE_KEY) ?? '';
const entryOf = (screen: string) => `,${screen},`;
const isHelpWanted = (screen: string) =>
  ![ALL_SCREENS, entryOf(screen)].some((entry) => getDismissedScreens().includes(entry));

const dismiss = (entry: string): void => storage.set(STORAGE_KEY, getDismissedScreens() + entry);

/** Returns the help text that the office has written for a screen. The code may have the screen in either column. */
const getOfficeHelp = (screen: string): string | undefined =>
  screen && getBufferList('Help').find(({ ccode, cdesc }) => ccode === screen || cdesc === screen)?.ccomments;

function helpText(screen: string) {
  const officeHelp = getOfficeHelp(screen);
  return officeHelp ? richText(toHtml(translate(officeHelp))) : translate('There is no help for this page yet.');
}

/** The buttons below a help text that has opened by itself. Each closes the help. */
const answerButtons = (close: () => void) => {
  const answer = (text: string, run?: () => void, primary = false) =>
    button({ text, primary, run: () => [run?.(), close()] }, 'wide');
  return html`
    ${answer('Thanks, I understand', helpScreen.closeHelp, true)}
    ${answer('Show me next time')}
    ${answer("Don't show me any more help", helpScreen.closeAll)}`;
};

function openHelp(): void {
  const { screen, title, hasAnswers } = requestedHelp.value;
  void modals.show((close) => ({
    id: 'helpModal',
    title: title ? `${translate(title)} ${translate('Help')}` : 'Help',
    content: html`<div class="helpText">${helpText(screen)}</div>${hasAnswers ? answerButtons(close) : nothing}`,
  }));
}

/** Shows the help texts of the screens, and remembers which of them the user doesn't want to see again. */
export const helpScreen = {
  /**
   * Shows the help of a screen, unless the user doesn't want to see it again. If `force` is true, it is shown in any
   * case. If `force` is false, it isn't shown now, but `forceShow` will show it when the user asks for help.
   */
  showHelp(screen: string, title = '', force?: boolean): void {
    requestedHelp.value = { screen, title, hasAnswers: force !== true };
    if (screen && (force ?? isHelpWanted(screen))) openHelp();
  },

  /** Forgets the help that was requested for the last page, because another page opens. */
  clearRequest: (): void => helpScreen.showHelp('', '', false),

  /**
   * Sets the help of the page that opens. Another help that was requested on the way to the page comes first, if it
   * exists.
   */
  setPageHelp(screen: string): void {
    if (!getOfficeHelp(requestedHelp.peek().screen)) requestedHelp.value = { screen };
  },

  /** Shows the help that was requested last, because the user has asked for help. */
  forceShow: (): void =>
    helpScreen.showHelp(requestedHelp.value.screen, requestedHelp.value.title ?? shell.title, true),

  closeHelp: (): void => dismiss(entryOf(requestedHelp.value.screen)),
  closeAll: (): void => dismiss(ALL_SCREENS),
  resetHelp: (): void => storage.set(STORAGE_KEY, ''),
};
