/*
 * Lets an element follow a downward pull and runs `onPull` when the finger is lifted far enough
 * below its start. An undefined `startY` makes every distance 0, which disables the later handlers
 * for that touch.
 */
import { attempt } from '../dialogs/attempt';

/** In pixels. */
const PULL_DISTANCE = 100;

/** "Pull to refresh". The gesture only works while the page is scrolled to its top. */
export function handlePull(element: HTMLElement, onPull?: () => unknown): void {
  let startY: number | undefined;
  const getPullDistance = (finger?: Touch) =>
    startY === undefined || !finger ? 0 : Math.max(0, finger.clientY - startY);
  const moveElement = (distance: number) => {
    // The element moves half as far as the finger, at most 50 pixels: a pull of 60 shifts it by
    // 30.
    element.style.translate = distance ? `0 ${Math.min(distance, PULL_DISTANCE) / 2}px` : '';
  };
  element.ontouchstart = ({ touches: [finger] }) => {
    const isAtTop = !element.closest('.pane, .page, .sheetBody')?.scrollTop;
    startY = onPull && isAtTop ? finger?.clientY : undefined;
  };
  element.ontouchmove = ({ touches: [finger] }) => moveElement(getPullDistance(finger));
  element.ontouchcancel = () => moveElement(0);
  // A lifted finger is no longer in `touches`.
  element.ontouchend = ({ changedTouches: [finger] }) => {
    moveElement(0);
    if (onPull && getPullDistance(finger) > PULL_DISTANCE) void attempt('pull', onPull);
  };
}
