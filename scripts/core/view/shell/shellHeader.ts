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

const button = (name: string, drawing: string, label: string, click: () => unknown, shown: boolean, state = '') =>
  shown
    ? html`<button class="navBarButton ${name} ${state}" aria-label=${translate(label)} @click=${click}>${icon(drawing)}</button>`
    : nothing;

/** The line that names the current job. */
const banner = () => (hasJob.value ? jobBanner.value : translate('No job selected'));

export const header = (actions: ShellActions) => html`
  <header ?hidden=${!shell.header}>
    <div class="navBarMain">
      <div class="navBarSide">
        ${button('navBarBack', 'checklist', 'Back to the job menu', () => actions.toPage('menu.html?menu=Jobs&menumode=Daily'), shell.backToJob)}
      </div>
      <h1 id="navBarTitle">${translate(shell.title)}</h1>
      <div class="navBarSide">
        ${button('navBarSync', 'sync', 'Sync', () => actions.toSidePage('sync.html'), shell.syncing || current.syncCount > 0, shell.syncing ? 'running' : '')}
        ${button('navBarNotify', 'notify', 'New messages', () => actions.toPage('messages.html'), current.notification)}
        ${button('navBarBarcode', 'barcode', 'Barcode', actions.toggleBarcode, shell.barcode !== 'hidden', shell.barcode)}
      </div>
    </div>
    <p class="currentMain ${shell.workflow ? 'workflowMain' : 'defaultMain'}" ?hidden=${!shell.banner}>${banner()}</p>
  </header>`;
