import { checkConnection, checkDataConnection } from '../sync/connection';
import { modals } from '../view/modals';
import { getConnection } from '../view/networkCheck';
import { goBack, setBackFunction } from './back';
import { lockNavigation } from './clientLock';
import { toPage, toPageWith } from './openPage';
import { restoreHistory } from './restore';
import { resetScroller, scrollToTop } from './scroll';
import { setTitle } from './titles';
import { clearHistory, enableRecord, restorePoint, visited } from './visited';
import { workflow } from './workflow';
import { enableNavigation, showWorkflow } from './workflowBar';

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
