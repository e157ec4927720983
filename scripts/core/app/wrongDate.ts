import { sync } from '#core/sync/sync';
import { message } from '#core/view/layers/message';
import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { within } from '#device/breathe';
import { isDateWrong } from '#session/access/login';
import { events } from '#session/events';
import { shared } from '#values/turns';
import { forCrew } from './forCrew';

const TITLE = 'Wrong Date';
const TEXT =
  'The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.';

/** Nobody who can't reach the office waits long for his day to begin. */
const PATIENCE = 5000;

/** What the office has just answered tells both who asked for the date and who watches it: the user reads it once. */
const tell = shared(() => message.alert(TEXT, { title: TITLE }));

/** Asks the office which day it is, and tells the user when this device has another one. Answers whether it has. */
export async function refuseWrongDate(): Promise<boolean> {
  const ask = () => within(PATIENCE, sync.connect(), '').catch(() => '');
  if (!isOffline()) await spinner.during(ask);
  if (!isDateWrong()) return false;
  await tell();
  return true;
}

/** The date may go wrong while somebody works, or have been wrong all day without a network: he hears of it once. */
export function watchDate(): void {
  let wasWrong = false;
  const tellCrew = forCrew(tell);
  events.on('syncEnded', () => {
    const isWrong = isDateWrong();
    if (isWrong && !wasWrong) tellCrew(undefined);
    wasWrong = isWrong;
  });
}
