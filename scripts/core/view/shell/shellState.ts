import { batch } from '@preact/signals-core';
import { nothing, type TemplateResult } from 'lit';
import { createState } from '#session/current';
import { events } from '#session/events';

export interface ShellTab {
  text: string;
  /** The name may come from the server, so it can be unknown. */
  icon: string;
  /** The CSS classes that the office has given the tab, such as "jobDependent". The help tab only has "navHelp". */
  classes?: string;
  /** A text or number on the tab, such as how many messages are new. */
  badge?: string | number | false;
  onClick(event: Event): void;
}

const loggedOutState = () => ({
  isHeaderVisible: false,
  /** Shows the button that leads back to the job's task menu, while the user is on a page for one of its tasks. */
  canGoBackToJob: false,
  isSyncing: false,
  /** Shows the bar with "< Previous" and "Next >". */
  isWorkflowBarVisible: false,
  scanButtonState: 'hidden' as 'hidden' | 'faded' | 'on',
});

/**
 * Set a property to change the frame around the pages. The name of the current job and the icons for pending changes
 * and new messages aren't here, because they come from the session.
 */
export const shell = createState({
  ...loggedOutState(),
  title: '',
  /** Shows the line under the header that names the current job. */
  isJobBannerVisible: true,
  /** Shows the workflow bar and the tabs. */
  isFooterVisible: true,
  tabs: [] as ShellTab[],
  /** -1 for none. */
  selectedTabIndex: -1,
  isDrawerOpen: false,
  drawerTitle: 'Menu',
  drawerContent: nothing as TemplateResult | typeof nothing,
});

events.on('sessionReset', () => batch(() => Object.assign(shell, loggedOutState())));

// A page may have hidden the header, the footer or the banner. The next page starts with all of them.
events.on('pageOpens', ({ isFrameless }) =>
  batch(() =>
    Object.assign(shell, { isHeaderVisible: !isFrameless, isFooterVisible: !isFrameless, isJobBannerVisible: true }),
  ),
);
