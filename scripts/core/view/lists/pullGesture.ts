import { attempt } from '../dialogs/attempt';

const DISTANCE = 100;

/** Runs when the element is pulled down while its page stands at the top. It follows the finger, to show that it is heard. */
export function handlePull(element: HTMLElement, run?: () => unknown): void {
  let from: number | undefined;
  const pulled = (finger?: Touch) => (from === undefined || !finger ? 0 : Math.max(0, finger.clientY - from));
  const follow = (distance: number) => {
    element.style.translate = distance ? `0 ${Math.min(distance, DISTANCE) / 2}px` : '';
  };
  element.ontouchstart = ({ touches: [finger] }) => {
    const isAtTop = !element.closest('.pane, .page, .sheetBody')?.scrollTop;
    from = run && isAtTop ? finger?.clientY : undefined;
  };
  element.ontouchmove = ({ touches: [finger] }) => follow(pulled(finger));
  element.ontouchcancel = () => follow(0);
  element.ontouchend = ({ changedTouches: [finger] }) => {
    follow(0);
    if (run && pulled(finger) > DISTANCE) void attempt('pull', run);
  };
}
