import { html, nothing, type TemplateResult } from 'lit';
import { map } from '#core/maps/map';
import { formatPlace, type MapPoint, UNNAMED_PLACE } from '#core/maps/points';
import { hasPosition } from '#core/maps/position';
import { button } from '#core/view/controls/commands';
import { mapsApp } from '#device/maps/mapsApp';
import type { Position } from '#device/maps/provider';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

/** What the buttons do in the popup of a place on the map. */
interface TipActions {
  toggleStreetView(point: Position): unknown;
  toggleRoute(point: Position): unknown;
  toggleDirections(point: Position): unknown;
  closePopup(): void;
}

/** Returns the lines with the address of a place, or else with its coordinates. */
function addressLinesOf(point: MapPoint): string[] {
  if (point.address) return [point.address.replace(', ', '\n')];
  return hasPosition(point) ? [`${translate('Latitude')}: ${point.lat}`, `${translate('Longitude')}:${point.lng}`] : [];
}

/**
 * The buttons in the popup of a place on the map. They show pictures of the street and the way to the place. For the
 * user's own position, there are no buttons that show the way.
 */
function placeButtons(point: MapPoint & Position, actions: TipActions): TemplateResult {
  const position = { lat: point.lat, lng: point.lng };
  const isOtherPlace = point.name !== 'Current Location';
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

/** The popup that shows the name and the address of a place after a tap on its marker on the map. */
export const mapTipTemplate = (point: MapPoint, actions: TipActions): TemplateResult => html`
  <div class="mapTip">
    <p><b>${translate(point.name || UNNAMED_PLACE)}</b><br />${strings.arrayToHtml(addressLinesOf(point))}</p>
    ${hasPosition(point) ? placeButtons(point, actions) : nothing}
  </div>`;
