/*
 * Builds the popup for a point on the map: its name, its address or coordinates, and buttons for
 * what can be done there. The buttons need a position, so a point without one only gets the text.
 * Street view, routes and directions are left to the `actions` of the caller, while navigation and
 * the maps link go straight to the map and the device's maps app.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { map } from '#core/maps/map';
import { formatPlace, type MapPoint, UNNAMED_PLACE } from '#core/maps/points';
import { hasPosition } from '#core/maps/position';
import { button } from '#core/view/controls/commands';
import { mapsApp } from '#device/maps/mapsApp';
import type { Position } from '#device/maps/provider';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

interface TipActions {
  toggleStreetView(point: Position): unknown;
  toggleRoute(point: Position): unknown;
  toggleDirections(point: Position): unknown;
  /**
   * It's passed to the link as a bare function, so it can't rely on `this` being the actions
   * object.
   */
  closePopup(): void;
}

function addressLinesOf(point: MapPoint): string[] {
  // Only the first comma starts a new line: "1 High St, Leeds, UK" becomes "1 High St" above
  // "Leeds, UK".
  if (point.address) return [point.address.replace(', ', '\n')];
  // Coordinates stand in for a missing address. With neither, the popup shows just the name.
  return hasPosition(point) ? [`${translate('Latitude')}: ${point.lat}`, `${translate('Longitude')}:${point.lng}`] : [];
}

function placeButtons(point: MapPoint & Position, actions: TipActions): TemplateResult {
  // The actions receive only the coordinates, not the whole point with its name and address.
  const position = { lat: point.lat, lng: point.lng };
  // Nobody needs the way to their own position. The app doesn't add this position to the map yet.
  const isOtherPlace = point.name !== 'Current Location';
  // Navigation and the maps link share this text, so both lead to the same place.
  const addressOrPosition = formatPlace(point);
  const commands = [
    { text: 'Street View', run: () => actions.toggleStreetView(position) },
    {
      text: 'Start Navigation',
      primary: true,
      visible: isOtherPlace && mapsApp.canNavigate(),
      run: () => map.navigate(addressOrPosition),
    },
    { text: 'Route to Here', visible: isOtherPlace, run: () => actions.toggleRoute(position) },
    { text: 'Get Directions', visible: isOtherPlace, run: () => actions.toggleDirections(position) },
  ];
  return html`
    <div class="mapLinks">
      ${commands.map((command) => button(command))}
      <a class="button quiet" href=${mapsApp.link(addressOrPosition)} @click=${actions.closePopup}>${translate('Open in Maps')}</a>
    </div>`;
}

export const mapTipTemplate = (point: MapPoint, actions: TipActions): TemplateResult => html`
  <div class="mapTip">
    <p><b>${translate(point.name || UNNAMED_PLACE)}</b><br />${strings.arrayToHtml(addressLinesOf(point))}</p>
    ${hasPosition(point) ? placeButtons(point, actions) : nothing}
  </div>`;
