import { browser } from '../apps/browser';
import { network } from '../network';

const WEB = 'https://www.google.com/maps';

/** An iPad's browser calls itself a Mac; only its touch screen gives it away. */
const isIos = (): boolean =>
  /iPhone|iPad|iPod/.test(navigator.userAgent) || (/Mac/.test(navigator.userAgent) && navigator.maxTouchPoints > 1);

const isMobile = (): boolean => isIos() || /Android/.test(navigator.userAgent);

/** An "&" or a "#" in an address must not end the link. */
const queryOf = (place: string): string =>
  encodeURIComponent(place.trim().replace(/\s+/g, ' ')).replaceAll('%20', '+').replaceAll('%2C', ',');

const link = (place: string): string => `${isIos() ? 'maps:q=' : 'geo:0,0?q='}${queryOf(place)}`;

const wayTo = (place: string): string => `${WEB}/dir/?api=1&travelmode=driving&destination=${queryOf(place)}`;

/** The device's own maps program. A place is an address, or latitude and longitude with a comma between them. */
export const mapsApp = {
  link,

  /** Answers whether anything could be opened: a computer has no such program, and its browser needs a network. */
  show(place: string): boolean {
    if (isMobile()) location.assign(link(place));
    else if (network.state.value.connected) browser.open(`${WEB}/search/?api=1&query=${queryOf(place)}`);
    else return false;
    return true;
  },

  /** Shows the way from wherever the device is. */
  route: (place: string): void => browser.open(wayTo(place)),

  canNavigate: isMobile,

  /** The phone gives this address to the Google Maps app where that is installed, else to what its user chooses. */
  navigate: (place: string): void => browser.open(`${wayTo(place)}&dir_action=navigate`),
};
