import { batch } from '@preact/signals-core';
import { nothing, type TemplateResult } from 'lit';
import { createState } from '#session/current';
import { events } from '#session/events';

export interface ShellTab {
  text: string;
  /** An icon's name; it may come from the office. */
  icon: string;
  /** Style classes from the office's code, such as "jobDependent". */
  classes?: string;
  /** Shown on the tab; nothing or false shows none. */
  badge?: string | number | false;
  onClick(event: Event): void;
}

const atLogin = () => ({
  header: false,
  /** The way back to the job's task menu, during a step of it. */
  backToJob: false,
  /** Whether a sync runs in the background. */
  syncing: false,
  /** The bar with "< Previous" and "Next >". */
  workflow: false,
  barcode: 'hidden' as 'hidden' | 'faded' | 'on',
});

/**
 * What the frame around the pages shows. Set a field, and the frame follows.
 * The job banner and the marks for waiting changes and new messages are drawn from the session record.
 */
export const shell = createState({
  ...atLogin(),
  title: '',
  /** The line under the header that names the current job. */
  banner: true,
  /** The workflow bar and the tabs, both at once. */
  footer: true,
  tabs: [] as ShellTab[],
  /** Position of the chosen tab; -1 for none. */
  tab: -1,
  /** What the drawer shows, and whether it is open: any tap in its list closes it. */
  drawerOpen: false,
  drawerTitle: 'Menu',
  drawer: nothing as TemplateResult | typeof nothing,
});

events.on('sessionReset', () => batch(() => Object.assign(shell, atLogin())));

/** What one page has hidden is back with the next. */
events.on('pageOpens', ({ isFrameless }) =>
  batch(() => Object.assign(shell, { header: !isFrameless, footer: !isFrameless, banner: true })),
);
