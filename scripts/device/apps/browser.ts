/** Web pages open outside the app, in a window that shows the user where he is. */
export const browser = {
  open: (address: string): void => void window.open(address, '_blank', 'noopener'),
};
