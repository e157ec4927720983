import { screen } from '#device/screen';
import { current } from '#session/current';

/** In milliseconds. After this time without a further change, the window has its new size. */
const SETTLING_TIME = 100;
/** In pixels. Every on-screen keyboard is higher than this, and every bar of a browser is lower. */
const MIN_KEYBOARD_HEIGHT = 120;

let timer: ReturnType<typeof setTimeout> | undefined;
let fullHeight: number | undefined;
let onResize: (() => void) | undefined;

// Public API; the app itself has no caller.
/** The height of the window without the on-screen keyboard. It is undefined before the first resize. */
export const getHeight = (): number | undefined => fullHeight;

export const isKeyboardUp = (): boolean => current.window.keyboard;

/** Sets the function that runs when the device is turned. Without a function, nothing runs. */
export function setResizeFunc(run?: () => void): void {
  onResize = run;
}

/**
 * Updates what the app knows about the window's size. If only the height has changed, the on-screen keyboard has opened
 * or closed. If the width has changed, the device was turned, and the page is told to adapt.
 */
function updateWindowSize(): void {
  const { width, height } = screen.size();
  const isTurned = width !== current.window.width;
  if (isTurned) fullHeight = undefined;
  // If the device was turned with the keyboard open, the full height is only known once the keyboard has closed.
  fullHeight = Math.max(fullHeight ?? 0, height);
  const hasKeyboardClosed = !isTurned && height === fullHeight && height - current.window.height >= MIN_KEYBOARD_HEIGHT;
  // A field that keeps the focus would open the keyboard again when the user scrolls or turns the device.
  if (hasKeyboardClosed && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  current.window = { width, height, keyboard: !isTurned && current.window.keyboard };
  if (isTurned) onResize?.();
}

/** Call this whenever the window changes its size. The app reacts once the size no longer changes. */
export function screenResized(): void {
  clearTimeout(timer);
  timer = setTimeout(updateWindowSize, SETTLING_TIME);
}
