import { screen } from '#device/screen';
import { current } from '#session/current';

const SETTLED = 100;
/** In pixels: no keyboard is lower, and no browser's bar higher. */
const KEYBOARD = 120;

let timer: ReturnType<typeof setTimeout> | undefined;
let fullHeight: number | undefined;
let onResize: (() => void) | undefined;

// Offered by name; the app itself has no caller.
/** The height of the window without the on-screen keyboard; none before the first resize. */
export const getHeight = (): number | undefined => fullHeight;

export const isKeyboardUp = (): boolean => current.window.keyboard;

/** Registers what the page on show does when the device is turned; without an operation, nothing. */
export function setResizeFunc(run?: () => void): void {
  onResize = run;
}

/** Only another width is a resize: the on-screen keyboard changes the height alone. */
function settle(): void {
  const { width, height } = screen.size();
  const isResize = width !== current.window.width;
  if (isResize) fullHeight = undefined;
  // Turned with the keyboard up, the screen shows its full height only later.
  fullHeight = Math.max(fullHeight ?? 0, height);
  // The keyboard has gone; a field that keeps the focus would bring it back at the next scroll or turn.
  const hasGone = !isResize && height === fullHeight && height - current.window.height >= KEYBOARD;
  if (hasGone && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  current.window = { width, height, keyboard: !isResize && current.window.keyboard };
  if (isResize) onResize?.();
}

/** The window has changed its size, and may go on doing so for a moment. */
export function screenResized(): void {
  clearTimeout(timer);
  timer = setTimeout(settle, SETTLED);
}
