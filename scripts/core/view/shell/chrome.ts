import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

// What the frame around every page shows. The frame reads it from here, so that no page has to write into the frame.

/**
 * The banner that names the current job: its number, the customer's surname, and what the crew does there today, such
 * as "1001 - Smith - Pack". Empty if no job has been chosen.
 */
export const jobBanner: ReadonlySignal<string> = computed(() => {
  const { rnumber: jobNumber, rlast: surname } = current.removal;
  if (!jobNumber || !surname) return '';
  return joinWithDashes(jobNumber, surname, translate(current.diary.dddesc));
});

/** Whether a job has been chosen. Controls that need a job are disabled otherwise. */
export const hasJob: ReadonlySignal<boolean> = computed(() => !!current.removal.rnumber);

/**
 * Whether a tab or menu entry is disabled. The office can control this by CSS classes: "disabledForce" always disables
 * the entry, and "jobDependent" disables it until the user has chosen a job. "disabled" only counts without
 * "jobDependent".
 */
export function isDisabled(classNames = ''): boolean {
  const hasClass = (className: string) => classNames.split(' ').includes(className);
  if (hasClass('disabledForce')) return true;
  return hasClass('jobDependent') ? !hasJob.value : hasClass('disabled');
}

/**
 * The CSS class of the help tab: `alwaysHide`, `autoHide` (disappears after five seconds), or none if it always shows.
 */
export const helpTabClass: ReadonlySignal<string> = computed(() => {
  const { value: setting } = getSetting('ShowHelpIcon');
  if (setting === 'Never') return 'alwaysHide';
  return setting === 'Briefly' ? 'autoHide' : '';
});

export const copyright = (): string => `Copyright © 2012-${new Date().getFullYear()} Brantlow`;
