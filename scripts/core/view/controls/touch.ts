import { attempt } from '../dialogs/attempt';

const HOLD_TIME = 500;
/** A finger in a glove is never quite still. */
const TOLERANCE = 12;

/** Nobody hears of it any more. */
export function suppressEvent(event: Event): void {
  event.stopPropagation();
  event.preventDefault();
}

/** `@pointerdown=${onHold(run)}` hears a long press. Letting go after it is no tap. */
export const longPressHandler =
  (run: () => unknown) =>
  (start: PointerEvent): void => {
    const press = new AbortController();
    const during = { capture: true, signal: press.signal };
    const timer = setTimeout(() => {
      addEventListener('click', suppressEvent, during);
      void attempt('hold', run);
    }, HOLD_TIME);
    const move = ({ clientX, clientY }: PointerEvent) => {
      if (Math.hypot(clientX - start.clientX, clientY - start.clientY) > TOLERANCE) clearTimeout(timer);
    };
    const end = () => {
      clearTimeout(timer);
      // The click comes after the finger has gone.
      setTimeout(() => press.abort(), 50);
      // A new touch is a tap of its own, however soon it comes.
      addEventListener('pointerdown', () => press.abort(), during);
    };
    addEventListener('pointermove', move, during);
    addEventListener('pointerup', end, during);
    addEventListener('pointercancel', end, during);
    addEventListener('contextmenu', suppressEvent, during);
  };
