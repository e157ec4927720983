import { screen } from '#device/screen';
import { current } from '#session/current';

/** In milliseconds. After this time without a further change, the window has its new size. */
const SETTLING_TIME = 100;
/** In pixels. Every on-screen keyboard is higher than this, and every bar of a browser is lower. */
const MIN_KEYBOARD_HEIGHT = 120;

let timer: ReturnType<typeof setTimeout> | undefined;
let fullHeight: number | undefined;
let onTurn: (() => void) | undefined;

// The app doesn't use this function yet. Keep it and its name.
/** The height of the window without the on-screen keyboard. It is undefined before the first resize. */
export const getHeight = (): number | undefined => fullHeight;

export const isKeyboardUp = (): boolean => current.window.keyboard;

/** Sets the function that runs when the device is turned. Without a function, nothing runs. */
export function setResizeFunc(run?: () => void): void {
  onTurn = run;
}

/**
 * Updates the stored size of the window. If the width has changed, the device was turned, and the page can adapt to
 * this. If only the height has changed, the on-screen keyboard has opened or closed.
 */
function updateWindowSize(): void {
  const { width, height } = screen.size();
  const isTurned = width !== current.window.width;
  if (isTurned) fullHeight = undefined;
  // This is the height without the keyboard. If the device was turned while the keyboard was open, it is too low at
  // first, and is corrected when the keyboard closes.
  fullHeight = Math.max(fullHeight ?? 0, height);
  const hasKeyboardClosed = !isTurned && height === fullHeight && height - current.window.height >= MIN_KEYBOARD_HEIGHT;
  // A field that keeps the focus would open the keyboard again when the user scrolls or turns the device.
  if (hasKeyboardClosed && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  current.window = { width, height, keyboard: !isTurned && current.window.keyboard };
  if (isTurned) onTurn?.();
}

/** Call this whenever the window changes its size. The app reacts once the size no longer changes. */
export function screenResized(): void {
  clearTimeout(timer);
  timer = setTimeout(updateWindowSize, SETTLING_TIME);
}
