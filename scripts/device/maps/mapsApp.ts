import { browser } from '../apps/browser';

/** The browser of an iPad pretends to be a Mac, but a Mac has no touch screen. */
const isIos = (): boolean =>
  /iPhone|iPad|iPod/.test(navigator.userAgent) || (/Mac/.test(navigator.userAgent) && navigator.maxTouchPoints > 1);

const escapeLocation = (location: string): string =>
  encodeURIComponent(location.trim().replace(/\s+/g, ' ')).replaceAll('%20', '+').replaceAll('%2C', ',');

/** A location is an address, or a latitude and a longitude such as "51.5,-0.12". */
export const mapsApp = {
  link: (location: string): string => `${isIos() ? 'maps:q=' : 'geo:0,0?q='}${escapeLocation(location)}`,

  canNavigate: (): boolean => isIos() || /Android/.test(navigator.userAgent),

  /** The phone opens this link in the app of Google Maps, if that is installed. */
  navigate: (location: string): void =>
    browser.open(
      `https://www.google.com/maps/dir/?api=1&travelmode=driving&dir_action=navigate&destination=${escapeLocation(location)}`,
    ),
};
