const DISTANCE = 100;

/** Runs when the element is pulled down while its page stands at the top. */
export function onPull(element: HTMLElement, run?: () => unknown): void {
  let from: number | undefined;
  element.ontouchstart = ({ touches: [finger] }) => {
    const isAtTop = !element.closest('.page, .sheetBody')?.scrollTop;
    from = run && isAtTop ? finger?.clientY : undefined;
  };
  element.ontouchend = ({ changedTouches: [finger] }) => {
    if (from !== undefined && finger && finger.clientY - from > DISTANCE) run?.();
  };
}
