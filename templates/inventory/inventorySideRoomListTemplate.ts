import { html, nothing } from 'lit';
import { button } from '#core/view/controls/commands';
import { tapSide } from '#forms/inventory/places/choice';
import { destColour } from '#forms/inventory/places/destColour';
import { openRooms } from '#forms/inventory/places/picker';
import { sideList } from '#forms/inventory/places/placeLists';
import { BLANK, place, storedName } from '#forms/inventory/state/place';
import { translate } from '#session/language/translation';
import { swatch } from './placeTiles';

export function sideRows(kind: 'Room' | 'Destination') {
  const [heading, chosen] = kind === 'Room' ? ['Room', place.room] : ['Dest', place.dest];
  const row = (name: string) => html`
    <button type="button" aria-pressed=${name === chosen} @click=${() => tapSide(kind, name)}>
      ${kind === 'Room' ? nothing : swatch(destColour(storedName(name)))}
      ${translate(name === BLANK ? `No ${heading}` : name)}
    </button>`;
  return html`
    <h2>${translate(heading)} ${button({ text: 'Select Room & Destination', icon: 'plus', iconOnly: true, run: openRooms })}</h2>
    <div class="pane" id="inventorySide${heading}List">${sideList(kind).map(row)}</div>`;
}
