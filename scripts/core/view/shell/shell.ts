import { effect } from '@preact/signals-core';
import { html, nothing, render } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { current } from '#session/current';
import { events } from '#session/events';
import { loginLanguageTag } from '#session/language/loginLanguage';
import { languageTag, translate } from '#session/language/translation';
import { button } from '../controls/commands';
import { icon } from '../controls/icons';
import { currentVisit } from '../pages/visit';
import { hasJob, helpTabClass, isDisabled } from './chrome';
import { keepLayoutDuringTap } from './keepLayoutDuringTap';
import { header, type ShellActions } from './shellHeader';
import { type ShellTab, shell } from './shellState';
import { trackVisibleHeight } from './visibleHeight';

/** The text or number on a tab, such as how many messages are new. */
const badge = (value: ShellTab['badge']) =>
  value === undefined || value === false || value === '' ? nothing : html`<b class="badge">${value}</b>`;

/**
 * The CSS classes of a tab. The help tab gets an additional class, because a setting says whether it is visible, and
 * for how long.
 */
const classesOf = ({ classes = '' }: ShellTab) =>
  classes.includes('navHelp') ? `${classes} ${helpTabClass.value}` : classes;

/** The button of a tab at the lower edge of the screen. */
const tabButton = (tab: ShellTab, index: number) => html`
  <button class="GlobalFooter${index} ${classesOf(tab)}" aria-label=${translate(tab.text)}
    aria-description=${tab.badge || nothing}
    aria-disabled=${isDisabled(tab.classes)} aria-current=${index === shell.selectedTabIndex ? 'page' : 'false'} @click=${tab.onClick}>
    ${icon(tab.icon)}${badge(tab.badge)}
  </button>`;

/**
 * The tabs at the lower edge of the screen. A help tab disappears after some seconds. It appears again on each page,
 * because its new key (the page visit) makes lit create the element again.
 */
const tabButtons = () =>
  shell.tabs.map((tab, index) => {
    const disappears = classesOf(tab).includes('autoHide');
    const elementKey = disappears && currentVisit();
    return keyed(elementKey, tabButton(tab, index));
  });

/** The round button that floats over the page, just above the footer, where the thumb reaches it. */
const floatingButton = () => {
  const { floatingButton: command } = currentVisit().frameOptions;
  return html`<div class="overPage">${command && button({ ...command, iconOnly: true, primary: true }, 'popupCircle')}</div>`;
};

/** The footer below every page: the buttons that lead from task to task, and the tabs. */
const footer = (actions: ShellActions) => html`
  <footer class="globalFooter" ?hidden=${!shell.isFooterVisible}>
    <div class="workflowFooter" ?hidden=${!shell.isWorkflowBarVisible} ?inert=${!currentVisit().frameOptions.isNavigationEnabled}>
      <button class="quiet" @click=${actions.previous}>${translate('< Previous')}</button>
      <button @click=${actions.next}>${translate('Next >')}</button>
    </div>
    <nav class="mainFooter">${tabButtons()}</nav>
  </footer>`;

/**
 * Ignores the click on a disabled control. The style sheet already stops taps by finger or mouse (`pointer-events:
 * none`), but a keyboard or a screen reader would still press the control.
 */
function ignoreDisabledControl(event: Event): void {
  const control = (event.target as Element).closest('.disabled, .disabledForce, .jobDependent');
  if (!control || getComputedStyle(control).pointerEvents !== 'none') return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Shows the hidden frame when the first page opens. Until then, index.html shows a text about the loading. */
function showWhenFirstPageOpens(frame: HTMLElement): void {
  const stopListening = events.on('pageOpens', () => {
    document.getElementById('loading')?.remove();
    frame.hidden = false;
    stopListening();
  });
}

/**
 * Creates the frame around the pages, with its header and footer, and returns the element for the pages. Runs once,
 * when the app starts. `actions` are the functions of the buttons in the header and footer.
 */
export function startShell(actions: ShellActions): HTMLElement {
  addEventListener('click', ignoreDisabledControl, true);

  const frame = document.createElement('div');
  frame.id = 'shell';
  frame.hidden = true;
  const pagesElement = document.createElement('main');
  pagesElement.id = 'pages';
  document.body.append(frame);
  showWhenFirstPageOpens(frame);
  trackVisibleHeight();
  keepLayoutDuringTap();
  effect(() => void render(html`${header(actions)}${pagesElement}${floatingButton()}${footer(actions)}`, frame));
  effect(() => void document.body.classList.toggle('hasJob', hasJob.value));
  effect(() => {
    document.documentElement.lang = current.sync.username ? languageTag() : loginLanguageTag();
    document.title = shell.title ? `${translate(shell.title)} - Tavu` : 'Tavu';
  });
  return pagesElement;
}
