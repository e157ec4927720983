import { html, nothing } from 'lit';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import { hasJob, jobBanner } from './chrome';
import { shell } from './shellState';

/** What the buttons of the header and the footer do. It is passed in, because navigation belongs to a higher layer. */
export interface ShellActions {
  toPage(address: string): unknown;
  /** Opens a page that isn't a step of the workflow. */
  toSidePage(address: string): unknown;
  toggleBarcode(): unknown;
  previous(): unknown;
  next(): unknown;
}

interface HeaderButton {
  className: string;
  icon: string;
  /** The button shows only its icon. A screen reader reads out this label. */
  label: string;
  onClick(): unknown;
  isVisible: boolean;
}

/** A button in the header that only shows an icon. */
const headerButton = ({ className, icon: iconName, label, onClick, isVisible }: HeaderButton) =>
  isVisible
    ? html`<button class="navBarButton ${className}" aria-label=${translate(label)} @click=${onClick}>${icon(iconName)}</button>`
    : nothing;

/** Leads from the page of a task back to the menu with all tasks of the job. */
const backToJobButton = (actions: ShellActions) =>
  headerButton({
    className: 'navBarBack',
    icon: 'checklist',
    label: 'Back to the job menu',
    onClick: () => actions.toPage('menu.html?menu=Jobs&menumode=Daily'),
    isVisible: shell.canGoBackToJob,
  });

/** Is visible while a sync runs, or while the device has changes that the server hasn't received yet. */
const syncButton = (actions: ShellActions) =>
  headerButton({
    className: `navBarSync ${shell.isSyncing ? 'running' : ''}`,
    icon: 'sync',
    label: 'Sync',
    onClick: () => actions.toSidePage('sync.html'),
    isVisible: shell.isSyncing || current.syncCount > 0,
  });

/** Is visible while the user has new messages. */
const newMessagesButton = (actions: ShellActions) =>
  headerButton({
    className: 'navBarNotify',
    icon: 'notify',
    label: 'New messages',
    onClick: () => actions.toPage('messages.html'),
    isVisible: current.notification,
  });

/** Starts or stops scanning barcodes, on pages that need them. */
const barcodeButton = (actions: ShellActions) =>
  headerButton({
    className: `navBarBarcode ${shell.scanButtonState}`,
    icon: 'barcode',
    label: 'Barcode',
    onClick: actions.toggleBarcode,
    isVisible: shell.scanButtonState !== 'hidden',
  });

const currentJob = () => (hasJob.value ? jobBanner.value : translate('No job selected'));

/** The header above every page: its title, the buttons beside the title, and a line that names the current job. */
export const header = (actions: ShellActions) => html`
  <header ?hidden=${!shell.isHeaderVisible}>
    <div class="navBarMain">
      <div class="navBarSide">${backToJobButton(actions)}</div>
      <h1 id="navBarTitle">${translate(shell.title)}</h1>
      <div class="navBarSide">${syncButton(actions)}${newMessagesButton(actions)}${barcodeButton(actions)}</div>
    </div>
    <p class="currentMain ${shell.isWorkflowBarVisible ? 'workflowMain' : 'defaultMain'}" ?hidden=${!shell.isJobBannerVisible}>${currentJob()}</p>
  </header>`;
