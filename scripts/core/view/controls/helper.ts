import { helper as plain } from '#values/helper';

export const helper = {
  ...plain,
  /** Closes the on-screen keyboard once the running handler is through. */
  hideKeyboard(): void {
    setTimeout(() => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    });
  },
  // Offered by name; the app itself has no caller.
  /** For devices whose keyboard stays open after the focus has gone: it closes when no input can be typed into. */
  hideiOSKeyboard(): void {
    const inputs = document.querySelectorAll<HTMLInputElement>('input:enabled');
    for (const input of inputs) input.disabled = true;
    setTimeout(() => {
      for (const input of inputs) input.disabled = false;
    }, 75);
  },
};
