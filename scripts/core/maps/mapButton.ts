import '#styles/shared/mapButton.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { map } from './map';
import { parsePosition } from './position';

/** An address as one text, or as its parts. Empty parts are left out. */
type Address = string | readonly (string | undefined)[];

const toSingleLine = (address: Address): string => plainStrings.makeSingleLine([address].flat().join('\n'));

/** A button with a globe, which opens the map. `openMap` reads the place from the button's data attributes. */
function globeButton(desc: string, value: string, openMap: (tap: Event) => void) {
  const onTap = (tap: Event) => {
    // Otherwise, the row of the list around the button would be tapped as well.
    tap.stopPropagation();
    openMap(tap);
  };
  return html`<button type="button" class="quiet mapButton" data-desc=${desc} data-value=${value}
    aria-label="${translate('Map')}: ${translate(desc)}" @click=${onTap}>${icon('globe')}</button>`;
}

/**
 * A button beside an address, which shows it on the map. There is no button for an empty address. With `always`, there
 * is one even if the office has switched off such buttons.
 */
export function addressMapButton(name: string, address: Address, { always = false } = {}) {
  const addressLine = toSingleLine(address);
  return addressLine && (always || map.isEnabled()) ? globeButton(name, addressLine, map.loadAddress) : nothing;
}

/**
 * Returns the button beside a logged event, such as "Loading finished", that shows on the map where the event happened.
 * Returns nothing if the place is unknown. The address was looked up for the coordinates, so it isn't used either if
 * these are invalid.
 */
export function eventMapButton({
  ebrief: eventName,
  elocation: address,
  egeolocation: coordinates,
}: Record<'ebrief' | 'elocation' | 'egeolocation', string>) {
  const hasPosition = !!parsePosition(coordinates);
  if (!map.isEnabled() || (coordinates && !hasPosition)) return nothing;
  if (address) return globeButton(eventName, address, map.loadAddress);
  return hasPosition ? globeButton(eventName, coordinates, map.loadGeolocation) : nothing;
}

/** Returns the button "Map" for a toolbar. It shows all places with an address on one map. */
export function mapCommand(getPlaces: () => readonly { name: string; address: Address }[]) {
  const createPoints = () =>
    getPlaces()
      .map(({ name, address }) => ({ name, address: toSingleLine(address), pin: map.detectPin(name) }))
      .filter(({ address }) => address);
  return { text: 'Map', icon: 'globe', visible: map.isEnabled, run: () => map.loadMulti(createPoints()) } as const;
}
