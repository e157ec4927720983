/*
 * Draws the header from the shell state and the session: the title between its buttons, and below
 * them the line about the current job. Each button is described by a small function that derives
 * its visibility from that state, and headerButton turns the description into markup. Taps go out
 * through the ShellActions that the caller passes in. Nothing is stored here, so the header
 * changes only when it is rendered again.
 */
import { html, nothing } from 'lit';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import { hasJob, jobBanner } from './chrome';
import { shell } from './shellState';

/** These functions are passed in, because navigation belongs to a higher layer. */
export interface ShellActions {
  toPage(address: string): unknown;
  /** Opens a page that isn't a step of the workflow. */
  toSidePage(address: string): unknown;
  toggleBarcode(): unknown;
  /**
   * This and next are for the workflow bar in the footer, which receives the same actions object;
   * the header doesn't call them.
   */
  previous(): unknown;
  next(): unknown;
}

interface HeaderButton {
  className: string;
  icon: string;
  /** A screen reader reads this out, because the button only shows its icon. */
  label: string;
  onClick(): unknown;
  isVisible: boolean;
}

/**
 * An invisible button is left out of the page altogether, not just hidden, so it can't get the
 * focus either.
 */
const headerButton = ({ className, icon: iconName, label, onClick, isVisible }: HeaderButton) =>
  isVisible
    ? html`<button class="navBarButton ${className}" aria-label=${translate(label)} @click=${onClick}>${icon(iconName)}</button>`
    : nothing;

const backToJobButton = (actions: ShellActions) =>
  headerButton({
    className: 'navBarBack',
    icon: 'checklist',
    label: 'Back to the job menu',
    onClick: () => actions.toPage('menu.html?menu=Jobs&menumode=Daily'),
    isVisible: shell.canGoBackToJob,
  });

/** `syncCount` is the number of pending changes. */
const syncButton = (actions: ShellActions) =>
  headerButton({
    className: `navBarSync ${shell.isSyncing ? 'running' : ''}`,
    icon: 'sync',
    label: 'Sync',
    onClick: () => actions.toSidePage('sync.html'),
    isVisible: shell.isSyncing || current.syncCount > 0,
  });

const newMessagesButton = (actions: ShellActions) =>
  headerButton({
    className: 'navBarNotify',
    icon: 'notify',
    label: 'New messages',
    onClick: () => actions.toPage('messages.html'),
    isVisible: current.notification,
  });

/**
 * The scan state serves twice: "hidden" removes the button, while "faded" and "on" become its CSS
 * class. A new state would therefore show the button and need a style.
 */
const barcodeButton = (actions: ShellActions) =>
  headerButton({
    className: `navBarBarcode ${shell.scanButtonState}`,
    icon: 'barcode',
    label: 'Barcode',
    onClick: actions.toggleBarcode,
    isVisible: shell.scanButtonState !== 'hidden',
  });

/**
 * Only the fallback is translated here; the banner of a job is shown as it comes.
 */
const currentJob = () => (hasJob.value ? jobBanner.value : translate('No job selected'));

/**
 * The job line lies inside the header element, so it needs both isHeaderVisible and
 * isJobBannerVisible to be seen.
 */
export const header = (actions: ShellActions) => html`
  <header ?hidden=${!shell.isHeaderVisible}>
    <div class="navBarMain">
      <div class="navBarSide">${backToJobButton(actions)}</div>
      <h1 id="navBarTitle">${translate(shell.title)}</h1>
      <div class="navBarSide">${syncButton(actions)}${newMessagesButton(actions)}${barcodeButton(actions)}</div>
    </div>
    <p class="currentMain ${shell.isWorkflowBarVisible ? 'workflowMain' : 'defaultMain'}" ?hidden=${!shell.isJobBannerVisible}>${currentJob()}</p>
  </header>`;
