import { shell } from '#core/view/shell/shellState';
import { isSettingOn } from '#session/codes';
import { events } from '#session/events';

let isWorkflowOn = false;

/**
 * The workflow leads from task to task with the buttons "< Previous" and "Next >". The user is still in the workflow
 * while a page hides the bar with the two buttons for a moment.
 */
export const isInWorkflow = (): boolean => isWorkflowOn;

/**
 * `showWorkflow(undefined, false)` hides the bar for a while, and `showWorkflow(undefined, true)` shows it again if the
 * user is in the workflow.
 */
export function showWorkflow(show?: boolean, force?: boolean): void {
  const isBarUsed = isSettingOn('WorkflowEnabled') && isSettingOn('WorkflowNavigation');
  const shouldShowAgain = isWorkflowOn && force === true;
  shell.isWorkflowBarVisible = isBarUsed && (show === true || shouldShowAgain);
  if (isBarUsed && show !== undefined) isWorkflowOn = show;
}

events.on('sessionReset', () => {
  isWorkflowOn = false;
});
