import { externalApi } from './helper.external';

export const helper = {
  /** Closes the on-screen keyboard once the running handler is through. */
  hideKeyboard(): void {
    setTimeout(() => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    });
  },
  ...externalApi,
};
