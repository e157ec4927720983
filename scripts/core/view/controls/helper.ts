import { externalApi } from './helper.external';

export const helper = {
  /** Closes the on-screen keyboard after the running event handler has finished. */
  hideKeyboard(): void {
    setTimeout(() => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    });
  },
  ...externalApi,
};
