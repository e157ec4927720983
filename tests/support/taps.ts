import { type BrowserContext, expect, type Locator } from '@playwright/test';

/**
 * Whoever taps has looked first, and only the second tap of a `dblclick` follows at once. A journey doesn't wait for
 * that look: the clock of its taps goes on by itself.
 */
function look(): void {
  let looked = 0;
  const click = (event: Event) => Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + looked });
  const touch = () => {
    looked += 1000;
  };
  addEventListener('touchstart', touch, true);
  addEventListener('mousedown', ({ detail }) => detail === 1 && touch(), true);
  addEventListener('click', click, true);
}

export const spaceOutTaps = (context: BrowserContext): Promise<unknown> => context.addInitScript(look);

/** A tap of a hand that knows its way, right after the one before. */
export async function tapQuickly(control: Locator): Promise<void> {
  const mouse = control.page().mouse;
  const { x, y, width, height } = (await control.boundingBox()) as DOMRect;
  await mouse.move(x + width / 2, y + height / 2);
  await mouse.down({ clickCount: 2 });
  await mouse.up({ clickCount: 2 });
}

/** As with a phone's keyboard: the last word stays underlined, and the field gets it for good only when the hand goes on. */
export async function typeOnPhoneKeyboard(field: Locator, text: string): Promise<void> {
  await field.tap();
  await expect(field).toBeFocused();
  const keyboard = await field.page().context().newCDPSession(field.page());
  await keyboard.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
}
