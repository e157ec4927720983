import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/*
 * What stands around every page. Shell and pages draw it from here: nobody writes into elements that are not his.
 */

/** The job banner: number and surname, and what is done there today. Empty without a whole job. */
export const jobBanner: ReadonlySignal<string> = computed(() => {
  const { rnumber, rlast } = current.removal;
  if (!rnumber || !rlast) return '';
  return joinWithDashes(rnumber, rlast, translate(current.diary.dddesc));
});

/** Controls that need a job are disabled without one. */
export const hasJob: ReadonlySignal<boolean> = computed(() => !!current.removal.rnumber);

/** Whether the office's style classes switch a control off; those that need a job wake up with the job. */
export function isDisabled(classes = ''): boolean {
  const has = (name: string) => classes.split(' ').includes(name);
  return has('disabledForce') || (has('jobDependent') ? !hasJob.value : has('disabled'));
}

/** The style class of the help tab: `alwaysHide`, `autoHide` (gone after five seconds) or none. */
export const helpTabClass: ReadonlySignal<string> = computed(() => {
  const { value } = getSetting('ShowHelpIcon');
  return value === 'Never' ? 'alwaysHide' : value === 'Briefly' ? 'autoHide' : '';
});

export const copyright = (): string => `Copyright © 2012-${new Date().getFullYear()} Brantlow`;
