import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** Such as "1001 - Smith - Pack": the job, the customer, and what the crew does there today. */
export const jobBanner: ReadonlySignal<string> = computed(() => {
  const { rnumber: jobNumber, rlast: surname } = current.removal;
  if (!jobNumber || !surname) return '';
  return joinWithDashes(jobNumber, surname, translate(current.diary.dddesc));
});

export const hasJob: ReadonlySignal<boolean> = computed(() => !!current.removal.rnumber);

/** The office gives these CSS classes to tabs and menu entries. "disabled" only counts without "jobDependent". */
export function isDisabled(classNames = ''): boolean {
  const hasClass = (className: string) => classNames.split(' ').includes(className);
  if (hasClass('disabledForce')) return true;
  return hasClass('jobDependent') ? !hasJob.value : hasClass('disabled');
}

/** "alwaysHide" hides the help tab, and "autoHide" hides it after five seconds. */
export const helpTabClass: ReadonlySignal<string> = computed(() => {
  const { value: setting } = getSetting('ShowHelpIcon');
  if (setting === 'Never') return 'alwaysHide';
  return setting === 'Briefly' ? 'autoHide' : '';
});

export const copyright = (): string => `Copyright © 2012-${new Date().getFullYear()} Brantlow`;
