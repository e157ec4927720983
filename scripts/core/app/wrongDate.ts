import { message } from '#core/view/layers/message';
import { isDateWrong } from '#session/access/login';
import { events } from '#session/events';
import { forCrew } from './forCrew';

const TEXT =
  'The date of this device is wrong. Please correct it in the settings of the device, and check the dates of what you entered last.';

/** The date may go wrong while somebody works, or have been wrong all day without a network: he hears of it once. */
export function watchDate(): void {
  let wasWrong = false;
  const tellCrew = forCrew(() => message.alert(TEXT, { title: 'Wrong Date' }));
  events.on('syncEnded', () => {
    const isWrong = isDateWrong();
    if (isWrong && !wasWrong) tellCrew(undefined);
    wasWrong = isWrong;
  });
}
