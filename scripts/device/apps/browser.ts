/** Opens web pages in a window of their own, so that users see that they have left the app. */
export const browser = {
  open: (address: string): void => void window.open(address, '_blank', 'noopener'),
};
