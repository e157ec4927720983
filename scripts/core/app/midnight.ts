import { attempt } from '#core/view/layers/attempt';
import { lifecycle } from '#device/lifecycle';
import { events } from '#session/events';
import { dates } from '#values/time/dates';
import { askWhoWorks } from './newDay';
import { watchDate } from './wrongDate';

declare module '#session/events' {
  interface AppEvents {
    /** The app was open, or put away, over midnight: what shows "today" reads again. */
    dayChanged: undefined;
  }
}

const MINUTE = 60_000;

/** Looks at the clock rather than waiting for midnight: a sleeping phone's timers stand still. */
export function watchDay(): void {
  let day = dates.toIso();
  const look = () => {
    const before = day;
    day = dates.toIso();
    if (day !== before) events.emit('dayChanged');
  };
  setInterval(look, MINUTE);
  watchDate();
  lifecycle.onResume(() => {
    look();
    void attempt('Day', askWhoWorks);
  });
  // A phone may stay awake over midnight, or come back from a customer only in the morning.
  events.on('pageOpens', ({ bare }) => void (bare || attempt('Day', askWhoWorks)));
}
