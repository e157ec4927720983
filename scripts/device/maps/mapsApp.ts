import { browser } from '../apps/browser';

/** An iPad's browser calls itself a Mac; only its touch screen gives it away. */
const isIos = (): boolean =>
  /iPhone|iPad|iPod/.test(navigator.userAgent) || (/Mac/.test(navigator.userAgent) && navigator.maxTouchPoints > 1);

/** An "&" or a "#" in an address must not end the link. */
const queryOf = (place: string): string =>
  encodeURIComponent(place.trim().replace(/\s+/g, ' ')).replaceAll('%20', '+').replaceAll('%2C', ',');

/** The device's own maps program. A place is an address, or latitude and longitude with a comma between them. */
export const mapsApp = {
  link: (place: string): string => `${isIos() ? 'maps:q=' : 'geo:0,0?q='}${queryOf(place)}`,

  /** A computer has no such program. */
  canNavigate: (): boolean => isIos() || /Android/.test(navigator.userAgent),

  /** The phone gives this address to the Google Maps app where that is installed, else to what its user chooses. */
  navigate: (place: string): void =>
    browser.open(
      `https://www.google.com/maps/dir/?api=1&travelmode=driving&dir_action=navigate&destination=${queryOf(place)}`,
    ),
};
