import { type BrowserContext, expect, type Locator } from '@playwright/test';

/**
 * Makes each tap look as if it came a second after the previous one, because the app ignores a second tap at the same
 * place within 0.3 s. Only the second tap of a `dblclick` still follows at once. Runs in the page.
 */
function addTimeBetweenTaps(): void {
  let addedTime = 0;
  const shiftTime = (event: Event) => Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + addedTime });
  const addSecond = () => {
    addedTime += 1000;
  };
  addEventListener('touchstart', addSecond, true);
  addEventListener('mousedown', ({ detail }) => detail === 1 && addSecond(), true);
  addEventListener('click', shiftTime, true);
}

export const spaceOutTaps = (context: BrowserContext): Promise<unknown> => context.addInitScript(addTimeBetweenTaps);

/** Taps a button right after the previous tap, as users do who know the app well. */
export async function tapQuickly(control: Locator): Promise<void> {
  const mouse = control.page().mouse;
  const { x, y, width, height } = (await control.boundingBox()) as DOMRect;
  await mouse.move(x + width / 2, y + height / 2);
  // The browser takes this for the second tap of a double tap, so `addTimeBetweenTaps` adds no time.
  await mouse.down({ clickCount: 2 });
  await mouse.up({ clickCount: 2 });
}

/**
 * Types a word as a phone's keyboard does. The word stays underlined, because the keyboard may still correct it. The
 * field gets its final text only when the user goes on.
 */
export async function typeOnPhoneKeyboard(field: Locator, text: string): Promise<void> {
  await field.tap();
  await expect(field).toBeFocused();
  const keyboard = await field.page().context().newCDPSession(field.page());
  await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
}
