import { attempt } from '../dialogs/attempt';

/** In milliseconds. */
const LONG_PRESS_TIME = 500;
/** In pixels. The finger may move this far during a long press, because a finger in a glove is never quite still. */
const TOLERANCE = 12;

export function suppressEvent(event: Event): void {
  event.stopPropagation();
  event.preventDefault();
}

/** For `@pointerdown`. The click at the end of the long press is stopped, because it isn't a tap. */
export const longPressHandler =
  (onLongPress: () => unknown) =>
  (pressEvent: PointerEvent): void => {
    const listeners = new AbortController();
    const options = { capture: true, signal: listeners.signal };
    const timer = setTimeout(() => {
      addEventListener('click', suppressEvent, options);
      void attempt('hold', onLongPress);
    }, LONG_PRESS_TIME);
    const onMove = ({ clientX, clientY }: PointerEvent) => {
      const distance = Math.hypot(clientX - pressEvent.clientX, clientY - pressEvent.clientY);
      if (distance > TOLERANCE) clearTimeout(timer);
    };
    const onRelease = () => {
      clearTimeout(timer);
      // The click that has to be stopped comes a moment after the finger has left the screen.
      setTimeout(() => listeners.abort(), 50);
      // But if the finger touches the screen again before that, this is a new tap.
      addEventListener('pointerdown', () => listeners.abort(), options);
    };
    addEventListener('pointermove', onMove, options);
    addEventListener('pointerup', onRelease, options);
    addEventListener('pointercancel', onRelease, options);
    addEventListener('contextmenu', suppressEvent, options);
  };
