import { checkConnection, checkDataConnection } from '#core/sync/requests/connection';
import { modals } from '#core/view/layers/modals';
import { getConnection } from '#core/view/layers/networkCheck';
import { goBack, setBackFunction } from './history/back';
import { lockNavigation } from './history/clientLock';
import { toPage, toPageWith } from './history/openPage';
import { restoreHistory } from './history/restore';
import { resetScroller, scrollToTop } from './history/scroll';
import { setTitle } from './history/titles';
import { clearHistory, enableRecord, restorePoint, visited } from './history/visited';
import { workflow } from './workflow/workflow';
import { enableNavigation, showWorkflow } from './workflow/workflowBar';

/** Opens the page that the pressed button names in its data value "value". */
function toPageValue(event: Event): Promise<boolean> {
  const { value = '', disableworkflow } = (event.currentTarget as HTMLElement).dataset;
  return toPageWith(value, () => {
    if (disableworkflow === 'true') showWorkflow(false);
  });
}

/** The one way from page to page, and back. */
export const navigate = {
  toPage,
  toPageWith,
  toPageValue,
  goBack,
  getCurrent: visited.current,
  clearHistory,
  restoreHistory,
  enableRecord,
  setTitle,
  scrollToTop,
  resetScroller,
  lockNavigation,
  /** Keeps the back button from closing the modal that is open now. */
  stopModalBack: modals.hold,
  setBackFunction,
  ...workflow,
  showWorkflow,
  enableNavigation,
  checkConnection,
  checkDataConnection,
  getConnection,
  /** While on, each page that opens becomes the point that `restoreHistory` leads back to. */
  get forceRecord(): boolean {
    return restorePoint.recording;
  },
  set forceRecord(on: boolean) {
    restorePoint.recording = on;
  },
};
