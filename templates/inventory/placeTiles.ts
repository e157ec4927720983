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

const caption = (text: string) => html`<span>${addSoftHyphens(translate(text).slice(0, 45))}</span>`;

export const roomTile = ({ cdesc, ccomments, isCustom }: PlaceEntry) =>
  html`<div class="inventPlace ${toStoredPlaceName(cdesc) ? '' : 'general'} ${isCustom ? 'custom' : ''}">${caption(ccomments || cdesc)}</div>`;

export const destTile = ({ cdesc }: PlaceEntry) =>
  toStoredPlaceName(cdesc)
    ? html`<div class="inventPlace">${swatch(destColour(cdesc))}${caption(cdesc)}</div>`
    : html`<div class="inventPlace general">${caption(cdesc)}</div>`;
