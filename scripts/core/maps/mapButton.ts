import '#styles/shared/mapButton.css';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { translate } from '#session/language/translation';
import { plainStrings } from '#values/text/strings';
import { map } from './map';
import { parsePosition } from './position';

/** One text, or its parts: the empty ones are left out. */
type Address = string | readonly (string | undefined)[];

const oneLine = (address: Address): string => plainStrings.makeSingleLine([address].flat().join('\n'));

function button(desc: string, value: string, load: (tap: Event) => void) {
  const tapped = (tap: Event) => {
    // The row around it has a tap of its own.
    tap.stopPropagation();
    load(tap);
  };
  return html`<button type="button" class="quiet mapButton" data-desc=${desc} data-value=${value}
    aria-label="${translate('Map')}: ${translate(desc)}" @click=${tapped}>${icon('globe')}</button>`;
}

/** The globe beside an address. There is none without an address, nor, unless `always`, while maps are switched off. */
export function addressButton(name: string, address: Address, { always = false } = {}) {
  const line = oneLine(address);
  return line && (always || map.isEnabled()) ? button(name, line, map.loadAddress) : nothing;
}

/** The globe beside a logged event that knows where it happened. */
export function eventButton({
  ebrief,
  elocation,
  egeolocation,
}: Record<'ebrief' | 'elocation' | 'egeolocation', string>) {
  const isKnown = !!parsePosition(egeolocation);
  if (!map.isEnabled() || (egeolocation && !isKnown)) return nothing;
  if (elocation) return button(ebrief, elocation, map.loadAddress);
  return isKnown ? button(ebrief, egeolocation, map.loadGeolocation) : nothing;
}

/** "Map" for a toolbar: shows all of the places that have an address. */
export function mapCommand(places: () => readonly { name: string; address: Address }[]) {
  const points = () =>
    places()
      .map(({ name, address }) => ({ name, address: oneLine(address), pin: map.detectPin(name) }))
      .filter(({ address }) => address);
  return { text: 'Map', icon: 'globe', visible: map.isEnabled, run: () => map.loadMulti(points()) } as const;
}
