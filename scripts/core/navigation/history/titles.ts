import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { isWorkflowWanted } from '../workflow/workflowBar';
import { restorePoint } from './visited';

/**
 * Sets the title in the nav bar. The title of the menu entry that led here wins over the page's own,
 * unless the page insists.
 */
export function setTitle(title?: string, force?: boolean): void {
  const entry = bb.get<string>('parentmenu');
  const shown = (!force && entry) || title || bb.get<string>('NavTitle');
  if (!shown) return;
  if (restorePoint.recording) restorePoint.title = shown;
  shell.title = shown;
  const isStep = !force && entry?.includes('. ');
  shell.backToJob = isWorkflowWanted() && isStep && bb.get('WorkflowType') === 'Jobs';
}
