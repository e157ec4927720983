/*
 * Builds the side list of rooms or destinations, with a heading, a button that opens the place
 * picker and one toggle button per place. The selected place is read anew on each call, and a
 * click hands the kind and name to togglePlace.
 */
import { html, nothing } from 'lit';
import { ref } from 'lit/directives/ref.js';
import { button } from '#core/view/controls/commands';
import { destColour } from '#forms/inventory/places/destColour';
import { getSideListNames } from '#forms/inventory/places/placeLists';
import { openPlacePicker } from '#forms/inventory/places/placePicker';
import { togglePlace } from '#forms/inventory/places/selectPlace';
import { NO_PLACE, selectedPlace, toStoredPlaceName } from '#forms/inventory/state/selectedPlace';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

/**
 * Lit calls a ref callback without an element when it is detached, hence the check. Waiting for
 * the next frame lets rendering finish first, and "nearest" avoids scrolling if the row is already
 * visible.
 */
const scrollIntoView = (row?: Element) => row && requestAnimationFrame(() => row.scrollIntoView({ block: 'nearest' }));

export function placeList(kind: 'Room' | 'Destination') {
  const isRoomList = kind === 'Room';
  // The short form "Dest" also goes into the element's id, giving "inventorySideDestList", while
  // the other functions receive the full kind.
  const heading = isRoomList ? 'Room' : 'Dest';
  const selectedName = isRoomList ? selectedPlace.room : selectedPlace.dest;
  const row = (name: string) => {
    const isSelected = name === selectedName;
    return html`
    <button type="button" aria-pressed=${isSelected} @click=${() => togglePlace(kind, name)}
      ${isSelected ? ref(scrollIntoView) : nothing}>
      ${isRoomList ? nothing : swatch(destColour(toStoredPlaceName(name)))}
      ${translate(name === NO_PLACE ? `No ${heading}` : name)}
    </button>`;
  };
  return html`
    <h2>${translate(heading)} ${button({ text: 'Select Room & Destination', icon: 'plus', iconOnly: true, run: openPlacePicker })}</h2>
    <div class="pane" id="inventorySide${heading}List">${getSideListNames(kind).map(row)}</div>`;
}
