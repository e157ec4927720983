import { helpScreen } from '#core/view/dialogs/helpScreen';
import { parseAddress } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { trackPageView } from '#session/telemetry';
import { pageHistory } from './history/pageHistory';
import { isInWorkflow } from './workflow/workflowBar';

/** Does what every page needs when it opens, so that no page has to do it itself. */
export const indexForm = {
  show(): void {
    trackPageView();
    // The title of the menu entry that has opened the page. The title of a task starts with its number: "3. Inventory".
    const { settitle: menuTitle = '' } = parseAddress(pageHistory.currentAddress()).params;
    const isTask = menuTitle.includes('. ');
    // The help button shows the help of this menu entry, if it has one, instead of the page's own.
    if (menuTitle && menuTitle === bb.get('parentmenu'))
      helpScreen.showHelp(bb.get('parentmenucode'), menuTitle, false);
    shell.canGoBackToJob = isInWorkflow() && isTask && bb.get('WorkflowType') === 'Jobs';
  },
};
