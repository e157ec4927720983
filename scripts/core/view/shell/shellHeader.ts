import { html, nothing } from 'lit';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { icon } from '../controls/icons';
import { hasJob, jobBanner } from './chrome';
import { shell } from './shellState';

/** What the frame's own buttons do; navigation and the barcode reader stand on floors above. */
export interface ShellActions {
  toPage(address: string): unknown;
  /** Opens a page that is no step of the workflow. */
  toSidePage(address: string): unknown;
  toggleBarcode(): unknown;
  previous(): unknown;
  next(): unknown;
}

interface HeaderButton {
  className: string;
  icon: string;
  label: string;
  onClick(): unknown;
  isVisible: boolean;
}

const button = ({ className, icon: iconName, label, onClick, isVisible }: HeaderButton) =>
  isVisible
    ? html`<button class="navBarButton ${className}" aria-label=${translate(label)} @click=${onClick}>${icon(iconName)}</button>`
    : nothing;

/** The line that names the current job. */
const banner = () => (hasJob.value ? jobBanner.value : translate('No job selected'));

const backToJob = (actions: ShellActions) =>
  button({
    className: 'navBarBack',
    icon: 'checklist',
    label: 'Back to the job menu',
    onClick: () => actions.toPage('menu.html?menu=Jobs&menumode=Daily'),
    isVisible: shell.backToJob,
  });

const sync = (actions: ShellActions) =>
  button({
    className: `navBarSync ${shell.syncing ? 'running' : ''}`,
    icon: 'sync',
    label: 'Sync',
    onClick: () => actions.toSidePage('sync.html'),
    isVisible: shell.syncing || current.syncCount > 0,
  });

const newMessages = (actions: ShellActions) =>
  button({
    className: 'navBarNotify',
    icon: 'notify',
    label: 'New messages',
    onClick: () => actions.toPage('messages.html'),
    isVisible: current.notification,
  });

const barcode = (actions: ShellActions) =>
  button({
    className: `navBarBarcode ${shell.barcode}`,
    icon: 'barcode',
    label: 'Barcode',
    onClick: actions.toggleBarcode,
    isVisible: shell.barcode !== 'hidden',
  });

export const header = (actions: ShellActions) => html`
  <header ?hidden=${!shell.header}>
    <div class="navBarMain">
      <div class="navBarSide">${backToJob(actions)}</div>
      <h1 id="navBarTitle">${translate(shell.title)}</h1>
      <div class="navBarSide">${sync(actions)}${newMessages(actions)}${barcode(actions)}</div>
    </div>
    <p class="currentMain ${shell.workflow ? 'workflowMain' : 'defaultMain'}" ?hidden=${!shell.banner}>${banner()}</p>
  </header>`;
