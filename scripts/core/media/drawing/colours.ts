/*
 * Offers a dialog for choosing a colour and works out which text colour is readable on a
 * background. A swatch closes the dialog at once with its colour, while a typed colour is held in
 * a signal until "OK". Whatever is chosen goes to the front of a short list in the device's
 * storage, which supplies the first row of swatches next time.
 */
import '#styles/shared/media.css';
import { signal } from '@preact/signals-core';
import { html } from 'lit';
import { modals } from '#core/view/dialogs/modals';
import { storage } from '#device/storage';
import { translate } from '#session/language/translation';
import { parseHexColour } from '#values/contrast';

const RECENT_COLOURS_KEY = 'tavu.colorSelect';
/**
 * Short forms such as "#fc0" don't pass, though `getContrastYIQ` accepts them.
 */
const isColour = (text: string): boolean => /^#[0-9a-f]{6}$/i.test(text);

const greys = ['#000000', '#434343', '#666666', '#cccccc', '#d9d9d9', '#ffffff'];
const hues = '#980000 #ff0000 #ff9900 #ffff00 #00ff00 #00ffff #4a86e8 #0000ff #9900ff #ff00ff'.split(' ');

/** Five shades of each hue, the lightest first. */
const shades = `#e6b8af #f4cccc #fce5cd #fff2cc #d9ead3 #d0e0e3 #c9daf8 #cfe2f3 #d9d2e9 #ead1dc
  #dd7e6b #ea9999 #f9cb9c #ffe599 #b6d7a8 #a2c4c9 #a4c2f4 #9fc5e8 #b4a7d6 #d5a6bd
  #cc4125 #e06666 #f6b26b #ffd966 #93c47d #76a5af #6d9eeb #6fa8dc #8e7cc3 #c27ba0
  #a61c00 #cc0000 #e69138 #f1c232 #6aa84f #45818e #3c78d8 #3d85c6 #674ea7 #a64d79
  #5b0f00 #660000 #783f04 #7f6000 #274e13 #0c343d #1c4587 #073763 #20124d #4c1130`.split(/\s+/);

/**
 * If nothing is stored, `split` returns one empty text, which the filter removes together with
 * damaged entries.
 */
const getRecentColours = (): string[] => (storage.get(RECENT_COLOURS_KEY) ?? '').split(';').filter(isColour);

/** Returns the text colour that is readable on this background, such as "#fc0" or "#ffcc00". */
export function getContrastYIQ(background: string): 'black' | 'white' {
  const digits = background.replace('#', '');
  const isHexColour = /^([0-9a-f]{3}){1,2}$/i.test(digits);
  if (!isHexColour) return 'black';
  // Doubles each digit, so "fc0" becomes "ffcc00".
  const sixDigits = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits;
  const [red = 0, green = 0, blue = 0] = parseHexColour(sixDigits);
  // The weights add up to 1, so the result stays in the range of the channels. With channels up to
  // 255, "#ff9900" gives 76 + 90 + 0 = 166, so black, and "#cc0000" gives 61, so white.
  const brightness = red * 0.299 + green * 0.587 + blue * 0.114;
  return brightness >= 128 ? 'black' : 'white';
}

const swatches = (colours: string[], currentColour: string, onPick: (colour: string) => void) =>
  html`<div class="swatches">${colours.map((colour) => {
    const isCurrent = colour === currentColour;
    return html`<button type="button" style="background:${colour};color:${getContrastYIQ(colour)}"
      aria-label=${colour} aria-pressed=${isCurrent} @click=${() => onPick(colour)}>${isCurrent ? '✓' : ''}</button>`;
  })}</div>`;

/** Returns the colour as "#rrggbb", or undefined after "Cancel". */
export async function pickColour(initial: string): Promise<string | undefined> {
  const typedColour = signal(initial);
  const onInput = ({ target }: Event) => {
    const text = (target as HTMLInputElement).value.trim().toLowerCase();
    // Adds the "#" if the user left it out: "FFCC00" and "#ffcc00" both end up as "#ffcc00".
    typedColour.value = text.replace(/^#?/, '#');
  };
  const pickedColour = await modals.show<string>((close) => ({
    title: 'Colour',
    content: html`${[getRecentColours(), greys, hues, shades].map((colours) => swatches(colours, initial, close))}
      <label class="field"><span>${translate('Colour')}</span><input value=${initial} maxlength="7" autocapitalize="off" @input=${onInput} /></label>`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'OK', run: () => close(typedColour.value), enabled: isColour(typedColour.value) },
    ],
  }));
  if (pickedColour) {
    // A set keeps the first of two equal entries, so a colour that is picked again moves to the
    // front. An eleventh colour pushes out the oldest.
    const recentColours = [...new Set([pickedColour, ...getRecentColours()])].slice(0, 10);
    storage.set(RECENT_COLOURS_KEY, recentColours.join(';'));
  }
  return pickedColour;
}
