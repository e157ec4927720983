import { suppressEvent } from '../controls/touch';

/** The two taps of one gloved finger come closer together than this. Nobody reads and decides as fast. */
const TWICE = 300;

/** They hardly part, in pixels: the next key is further away. */
const FINGERTIP = 24;

const first = { timeStamp: -TWICE, clientX: 0, clientY: 0, counter: null as Element | null };

let isTouched = false;

/** Where every tap is meant, such as on a counter. */
const counterOf = (target: EventTarget | null) => (target as Element).closest('canvas, [data-repeats]');

/** A double tap is one tap, whatever has come under the finger meanwhile. Nothing else that a hand does is held back. */
function refuseSecondTap(event: MouseEvent): void {
  // A key and the app itself press without a finger, and a label hands its own tap on to its box.
  if (!isTouched) return;
  isTouched = false;
  const { timeStamp, clientX, clientY } = event;
  const counter = counterOf(event.target);
  const isSecond =
    timeStamp - first.timeStamp < TWICE &&
    Math.hypot(clientX - first.clientX, clientY - first.clientY) < FINGERTIP &&
    (!counter || counter !== first.counter);
  if (isSecond) suppressEvent(event);
  else Object.assign(first, { timeStamp, clientX, clientY, counter });
}

export function startTapGuard(): void {
  addEventListener(
    'pointerdown',
    () => {
      isTouched = true;
    },
    true,
  );
  addEventListener('click', refuseSecondTap, true);
}
