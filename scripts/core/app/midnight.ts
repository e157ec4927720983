import { attempt } from '#core/view/layers/attempt';
import { isAtWork } from '#core/view/pages/atWork';
import { lifecycle } from '#device/lifecycle';
import { noteUse } from '#session/access/login';
import { events } from '#session/events';
import { askWhoWorks } from './newDay';
import { watchDate } from './wrongDate';

const MINUTE = 60_000;

/** Looks at the clock rather than waiting for the morning: a sleeping phone's timers stand still, others stay awake. */
export function watchDay(): void {
  const look = () => void attempt('Day', askWhoWorks);
  const use = () => {
    look();
    noteUse();
  };
  setInterval(() => (isAtWork() ? noteUse() : look()), MINUTE);
  watchDate();
  lifecycle.onResume(use);
  // It may come back from a customer only in the morning.
  events.on('pageOpens', ({ bare }) => void (bare || use()));
}
