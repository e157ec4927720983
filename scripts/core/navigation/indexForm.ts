import { readAddress } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { trackPageView } from '#session/telemetry';
import { visited } from './history/visited';
import { isWorkflowWanted } from './workflow/workflowBar';

/** What every page has in common when it shows: no screen needs to do it itself. */
export const indexForm = {
  show(): void {
    trackPageView();
    const isStep = !!readAddress(visited.current()).params.settitle?.includes('. ');
    shell.backToJob = isWorkflowWanted() && isStep && bb.get('WorkflowType') === 'Jobs';
  },
};
