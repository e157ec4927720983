import '#styles/shared/mapButton.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { map } from './map';
import { parsePosition } from './position';

/** One text, or its parts. Empty parts are left out. */
type Address = string | readonly (string | undefined)[];

const toSingleLine = (address: Address): string => plainStrings.makeSingleLine([address].flat().join('\n'));

/** `openMap` reads the place from the button's data attributes. */
function globeButton(desc: string, value: string, openMap: (tap: Event) => void) {
  const onTap = (tap: Event) => {
    // Otherwise, the row of the list around the button would be tapped as well.
    tap.stopPropagation();
    openMap(tap);
  };
  return html`<button type="button" class="quiet mapButton" data-desc=${desc} data-value=${value}
    aria-label="${translate('Map')}: ${translate(desc)}" @click=${onTap}>${icon('globe')}</button>`;
}

/** With `always`, the button is shown even if the office has switched off such buttons. */
export function addressMapButton(name: string, address: Address, { always = false } = {}) {
  const addressLine = toSingleLine(address);
  return addressLine && (always || map.isEnabled()) ? globeButton(name, addressLine, map.loadAddress) : nothing;
}

/** The address was looked up for the coordinates, so it isn't used either if these are invalid. */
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

export function mapCommand(getPlaces: () => readonly { name: string; address: Address }[]) {
  const createPoints = () =>
    getPlaces()
      .map(({ name, address }) => ({ name, address: toSingleLine(address), pin: map.detectPin(name) }))
      .filter(({ address }) => address);
  return { text: 'Map', icon: 'globe', visible: map.isEnabled, run: () => map.loadMulti(createPoints()) } as const;
}
