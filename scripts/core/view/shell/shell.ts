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

/** The help tab comes and goes by a setting of its own. */
const classesOf = ({ classes = '' }: ShellTab) =>
  classes.includes('navHelp') ? `${classes} ${helpTabClass.value}` : classes;

const tab = (entry: ShellTab, position: number) => html`
  <button class="GlobalFooter${position} ${classesOf(entry)}" aria-label=${translate(entry.text)}
    aria-description=${entry.badge || nothing}
    aria-disabled=${isDisabled(entry.classes)} aria-current=${position === shell.tab ? 'page' : 'false'} @click=${entry.onClick}>
    ${icon(entry.icon)}${badge(entry.badge)}
  </button>`;

/** A help tab that shows only briefly does so on every page: drawn anew, it begins its seconds again. */
const tabs = () =>
  shell.tabs.map((entry, position) =>
    keyed(classesOf(entry).includes('autoHide') && currentVisit(), tab(entry, position)),
  );

/** The screen's own action, within reach of the thumb however high the footer is. */
const circle = () => {
  const { floatingButton } = currentVisit().frameOptions;
  return html`<div class="overPage">${floatingButton && button({ ...floatingButton, iconOnly: true, primary: true }, 'popupCircle')}</div>`;
};

const footer = (actions: ShellActions) => html`
  <footer class="globalFooter" ?hidden=${!shell.footer}>
    <div class="workflowFooter" ?hidden=${!shell.workflow} ?inert=${!currentVisit().frameOptions.isNavigationEnabled}>
      <button class="quiet" @click=${actions.previous}>${translate('< Previous')}</button>
      <button @click=${actions.next}>${translate('Next >')}</button>
    </div>
    <nav class="mainFooter">${tabs()}</nav>
  </footer>`;

/** A dimmed control takes no tap; the style sheet says so to the finger, this to the keyboard and the screen reader. */
function refuseDisabled(event: Event): void {
  const control = (event.target as Element).closest('.disabled, .disabledForce, .jobDependent');
  if (!control || getComputedStyle(control).pointerEvents !== 'none') return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Until there is a page to show, the words of index.html say what is going on. */
function showWithFirstPage(frame: HTMLElement): void {
  const stop = events.on('pageOpens', () => {
    document.getElementById('loading')?.remove();
    frame.hidden = false;
    stop();
  });
}

/** Draws the frame into the document, once; answers the place for the pages. */
export function startShell(actions: ShellActions): HTMLElement {
  addEventListener('click', refuseDisabled, true);

  const frame = document.createElement('div');
  frame.id = 'shell';
  frame.hidden = true;
  const content = document.createElement('main');
  content.id = 'pages';
  document.body.append(frame);
  showWithFirstPage(frame);
  trackVisibleHeight();
  keepLayoutDuringTap();
  effect(() => void render(html`${header(actions)}${content}${circle()}${footer(actions)}`, frame));
  effect(() => void document.body.classList.toggle('hasJob', hasJob.value));
  effect(() => {
    document.documentElement.lang = current.sync.username ? languageTag() : loginLanguageTag();
    document.title = shell.title ? `${translate(shell.title)} - Tavu` : 'Tavu';
  });
  return content;
}
