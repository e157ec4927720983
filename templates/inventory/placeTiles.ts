/*
 * Draws the tiles for rooms and destinations and the colour swatch that other inventory templates
 * reuse. A tile whose name has no stored form is marked as "general".
 */
import '#styles/work/inventoryPlaces.css';
import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import { destColour } from '#forms/inventory/places/destColour';
import type { PlaceEntry } from '#forms/inventory/places/placeLists';
import { addSoftHyphens } from '#forms/inventory/places/roomNames';
import { toStoredPlaceName } from '#forms/inventory/state/selectedPlace';
import { translate } from '#session/language/translation';

export const swatch = (colour: string) =>
  html`<i class="inventSwatch" style=${styleMap({ backgroundColor: colour })}></i>`;

/**
 * The text is cut to 45 characters before the soft hyphens are added, so they don't count towards
 * the limit: a caption of 60 characters loses its last 15.
 */
const caption = (text: string) => html`<span>${addSoftHyphens(translate(text).slice(0, 45))}</span>`;

/** The tiles "All" and "Blank" are no real rooms. */
export function roomTile({ cdesc: name, ccomments: tileText, isCustom }: PlaceEntry) {
  const isRealRoom = !!toStoredPlaceName(name);
  // The tile's own text takes precedence, and the name is the fallback when that text is empty.
  return html`<div class="inventPlace ${isRealRoom ? '' : 'general'} ${isCustom ? 'custom' : ''}">${caption(tileText || name)}</div>`;
}

export function destTile({ cdesc: name }: PlaceEntry) {
  const isRealDestination = !!toStoredPlaceName(name);
  return isRealDestination
    ? html`<div class="inventPlace">${swatch(destColour(name))}${caption(name)}</div>`
    : html`<div class="inventPlace general">${caption(name)}</div>`;
}
