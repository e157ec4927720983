import { externalApi } from './helper.external';

export const helper = {
  /** Waits until the running event handler has finished. */
  hideKeyboard(): void {
    setTimeout(() => {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    });
  },
  ...externalApi,
};
