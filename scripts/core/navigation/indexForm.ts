import { helpScreen } from '#core/view/dialogs/helpScreen';
import { parseAddress } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { trackPageView } from '#session/telemetry';
import { pageHistory } from './history/pageHistory';
import { isWorkflowWanted } from './workflow/workflowBar';

/** What every page has in common when it shows: no screen needs to do it itself. */
export const indexForm = {
  show(): void {
    trackPageView();
    const { settitle = '' } = parseAddress(pageHistory.current()).params;
    // The menu entry that opened the page may have a help of its own, also when the back button leads here.
    if (settitle && settitle === bb.get('parentmenu')) helpScreen.showHelp(bb.get('parentmenucode'), settitle, false);
    const isStep = settitle.includes('. ');
    shell.backToJob = isWorkflowWanted() && isStep && bb.get('WorkflowType') === 'Jobs';
  },
};
