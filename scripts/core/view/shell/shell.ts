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

const badge = (value: ShellTab['badge']) =>
  value === undefined || value === false || value === '' ? nothing : html`<b class="badge">${value}</b>`;

/** The office's help tab has the class "navHelp". A setting says whether this tab is visible, and for how long. */
const classesOf = ({ classes = '' }: ShellTab) =>
  classes.includes('navHelp') ? `${classes} ${helpTabClass.value}` : classes;

const tabButton = (tab: ShellTab, index: number) => html`
  <button class="GlobalFooter${index} ${classesOf(tab)}" aria-label=${translate(tab.text)}
    aria-description=${tab.badge || nothing}
    aria-disabled=${isDisabled(tab.classes)} aria-current=${index === shell.selectedTabIndex ? 'page' : 'false'} @click=${tab.onClick}>
    ${icon(tab.icon)}${badge(tab.badge)}
  </button>`;

/**
 * A help tab that disappears after some seconds appears again on each page, because its new key (the page visit) makes
 * lit create the element again.
 */
const tabButtons = () =>
  shell.tabs.map((tab, index) => {
    const disappears = classesOf(tab).includes('autoHide');
    const elementKey = disappears && currentVisit();
    return keyed(elementKey, tabButton(tab, index));
  });

const floatingButton = () => {
  const { floatingButton: command } = currentVisit().frameOptions;
  return html`<div class="overPage">${command && button({ ...command, iconOnly: true, primary: true }, 'popupCircle')}</div>`;
};

const footer = (actions: ShellActions) => html`
  <footer class="globalFooter" ?hidden=${!shell.isFooterVisible}>
    <div class="workflowFooter" ?hidden=${!shell.isWorkflowBarVisible} ?inert=${!currentVisit().frameOptions.isNavigationEnabled}>
      <button class="quiet" @click=${actions.previous}>${translate('< Previous')}</button>
      <button @click=${actions.next}>${translate('Next >')}</button>
    </div>
    <nav class="mainFooter">${tabButtons()}</nav>
  </footer>`;

/**
 * The style sheet already stops taps by finger or mouse (`pointer-events: none`), but a keyboard or a screen reader
 * would still press the control. `isDisabled` explains the classes.
 */
function ignoreDisabledControl(event: Event): void {
  const control = (event.target as Element).closest('.disabled, .disabledForce, .jobDependent');
  if (!control || getComputedStyle(control).pointerEvents !== 'none') return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Until the first page opens, index.html shows a text about the loading. */
function showWhenFirstPageOpens(frame: HTMLElement): void {
  const stopListening = events.on('pageOpens', () => {
    document.getElementById('loading')?.remove();
    frame.hidden = false;
    stopListening();
  });
}

/** Returns the element for the pages. Call this once, when the app starts. */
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
