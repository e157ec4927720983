/*
 * Draws a review as a button that hands its tile to `reviewHeaderForm.clickMenu`. A type without
 * an icon of its own gets "checklist", and an incomplete tile is marked as such.
 */
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import { reviewHeaderForm, type TitledTile } from '#forms/reviews/reviewHeaderForm';
import { translate } from '#session/language/translation';

export const row = (tile: TitledTile) => html`
  <button type="button" class="tile menuBox" @click=${() => reviewHeaderForm.clickMenu(tile)}>
    <span>${tile.title}</span>
    ${icon(tile.type.cdefault || 'checklist')}
    ${tile.isIncomplete ? html`<small class="reviewIncomplete">${translate('Incomplete')}</small>` : ''}
  </button>`;
