import { suppressEvent } from '../controls/touch';

/** In milliseconds. The two taps of a double tap are closer together, and nobody decides on a second tap as fast. */
const DOUBLE_TAP_TIME = 300;

/** In pixels. The two taps of a double tap are closer together, and the next key of a keypad is further away. */
const DOUBLE_TAP_DISTANCE = 24;

const lastTap = { timeStamp: -DOUBLE_TAP_TIME, clientX: 0, clientY: 0, multiTapElement: null as Element | null };

let wasTouchedBeforeClick = false;

/** Every tap counts on drawings, and on elements with `data-repeats`. `allowsDoubleTap` sets this attribute. */
const multiTapElementOf = (target: EventTarget | null) => (target as Element).closest('canvas, [data-repeats]');

/**
 * People with gloves often tap twice by accident, and the second tap would hit whatever has opened under the finger
 * after the first one.
 */
function ignoreSecondTap(event: MouseEvent): void {
  // A click without a touch isn't a tap: a key, the app itself, or the label of a tick box has caused it.
  if (!wasTouchedBeforeClick) return;
  wasTouchedBeforeClick = false;
  const { timeStamp, clientX, clientY } = event;
  const multiTapElement = multiTapElementOf(event.target);
  const isSecondTap =
    timeStamp - lastTap.timeStamp < DOUBLE_TAP_TIME &&
    Math.hypot(clientX - lastTap.clientX, clientY - lastTap.clientY) < DOUBLE_TAP_DISTANCE &&
    (!multiTapElement || multiTapElement !== lastTap.multiTapElement);
  if (isSecondTap) suppressEvent(event);
  else Object.assign(lastTap, { timeStamp, clientX, clientY, multiTapElement });
}

/** Call this once, when the app starts. */
export function ignoreDoubleTaps(): void {
  addEventListener(
    'pointerdown',
    () => {
      wasTouchedBeforeClick = true;
    },
    true,
  );
  addEventListener('click', ignoreSecondTap, true);
}
