/*
 * Turns a scan into an answer: the next code closes the dialog and becomes its result, while
 * "Cancel" gives undefined.
 */
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import { modals } from '#core/view/layers/modals';
import { translate } from '#session/language/translation';
import { receive } from './receivers';

/** Waits for one code from the keyboard scanner, and shows that it does. */
export function askReader(): Promise<string | undefined> {
  let end: ((code: string) => void) | undefined;
  const answer = modals.show<string>((close) => {
    end = close;
    return {
      title: 'Scan Barcode',
      content: html`<p class="scanHint">${icon('barcode')}${translate('Scan the barcode with your scanner now.')}</p>`,
      buttons: [{ text: 'Cancel', run: () => close() }],
    };
  });
  // `receive` runs at once, while the dialog is open; only the function it returns waits until the
  // answer settles.
  return answer.finally(receive({ scan: (code) => end?.(code), force: true }, 'dialog'));
}
