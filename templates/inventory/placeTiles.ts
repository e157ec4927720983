import '#styles/work/inventoryPlaces.css';
import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { destColour } from '#forms/inventory/places/destColour';
import type { PlaceEntry } from '#forms/inventory/places/placeLists';
import { addSoftHyphens } from '#forms/inventory/places/roomNames';
import { toStoredPlaceName } from '#forms/inventory/state/selectedPlace';
import { translate } from '#session/language/translation';

/** A small square in the colour of a destination or of a lot of labels. */
export const swatch = (colour: string) =>
  html`<i class="inventSwatch" style=${styleMap({ backgroundColor: colour })}></i>`;

const caption = (text: string) => html`<span>${addSoftHyphens(translate(text).slice(0, 45))}</span>`;

/** The tile with which the user selects a room. "All" and "Blank" have a style of their own (`general`). */
export function roomTile({ cdesc: name, ccomments: tileText, isCustom }: PlaceEntry) {
  const isRealRoom = !!toStoredPlaceName(name);
  return html`<div class="inventPlace ${isRealRoom ? '' : 'general'} ${isCustom ? 'custom' : ''}">${caption(tileText || name)}</div>`;
}

/**
 * The tile with which the user selects a destination, such as "Store", with its colour. "All" and "Blank" have none.
 */
export function destTile({ cdesc: name }: PlaceEntry) {
  const isRealDestination = !!toStoredPlaceName(name);
  return isRealDestination
    ? html`<div class="inventPlace">${swatch(destColour(name))}${caption(name)}</div>`
    : html`<div class="inventPlace general">${caption(name)}</div>`;
}
