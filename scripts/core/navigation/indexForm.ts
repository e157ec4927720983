import { helpScreen } from '#core/view/dialogs/helpScreen';
import { parseAddress } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { trackPageView } from '#session/telemetry';
import { pageHistory } from './history/pageHistory';
import { isInWorkflow } from './workflow/workflowBar';

/** Updates the frame around the pages whenever a page opens. */
export const indexForm = {
  show(): void {
    trackPageView();
    // The address contains the title of the menu entry that has opened the page. Tasks have a number: "3. Inventory".
    const { settitle: menuTitle = '' } = parseAddress(pageHistory.currentAddress()).params;
    const isTask = menuTitle.includes('. ');
    const isOpenedFromMenu = menuTitle !== '' && menuTitle === bb.get('parentmenu');
    // Without `force`, the help isn't shown now, but when the user taps the help button.
    const force = false;
    if (isOpenedFromMenu) helpScreen.showHelp(bb.get('parentmenucode'), menuTitle, force);
    const isTaskOfJob = isTask && bb.get('WorkflowType') === 'Jobs';
    shell.canGoBackToJob = isInWorkflow() && isTaskOfJob;
  },
};
