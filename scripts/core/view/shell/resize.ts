import { screen } from '#device/screen';
import { current } from '#session/current';

/** In milliseconds. After this time without a further change, the window has its new size. */
const SETTLING_TIME = 100;
/** In pixels. Every on-screen keyboard is higher than this, and every bar of a browser is lower. */
const MIN_KEYBOARD_HEIGHT = 120;

let timer: ReturnType<typeof setTimeout> | undefined;
let fullHeight: number | undefined;
let onTurn: (() => void) | undefined;

// The app doesn't use these functions yet. Keep them and their names.
/** Undefined before the first resize. */
export const getHeight = (): number | undefined => fullHeight;

export const isKeyboardUp = (): boolean => current.window.keyboard;

/** The function runs when the device is turned. */
export function setResizeFunc(run?: () => void): void {
  onTurn = run;
}

/**
 * A new width means that the device was turned. If only the height has changed, it was the on-screen keyboard or a bar
 * of the browser.
 */
function updateWindowSize(): void {
  const { width, height } = screen.size();
  const isTurned = width !== current.window.width;
  if (isTurned) fullHeight = undefined;
  // If the device was turned while the keyboard was open, this is too low until the keyboard closes.
  fullHeight = Math.max(fullHeight ?? 0, height);
  const hasKeyboardClosed = !isTurned && height === fullHeight && height - current.window.height >= MIN_KEYBOARD_HEIGHT;
  // A field that keeps the focus would open the keyboard again when the user scrolls or turns the device.
  if (hasKeyboardClosed && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  current.window = { width, height, keyboard: !isTurned && current.window.keyboard };
  if (isTurned) onTurn?.();
}

/** Call this whenever the window changes its size. */
export function screenResized(): void {
  clearTimeout(timer);
  timer = setTimeout(updateWindowSize, SETTLING_TIME);
}
