import { shell } from '#core/view/shell/shellState';
import { isSettingOn } from '#session/codes';
import { events } from '#session/events';

let wanted = false;

/** Whether the bar with "< Previous" and "Next >" was last asked to show. */
export const isWorkflowWanted = (): boolean => wanted;

/**
 * Shows or hides the workflow bar, where the office uses one.
 * Without `show`, a screen hides it for a while (`force` false) and brings it back (true) if it was there.
 */
export function showWorkflow(show?: boolean, force?: boolean): void {
  const isUsed = ['WorkflowEnabled', 'WorkflowNavigation'].every((setting) => isSettingOn(setting));
  shell.workflow = isUsed && (show === true || (wanted && force === true));
  if (isUsed && show !== undefined) wanted = show;
}

events.on('sessionReset', () => {
  wanted = false;
});
