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
  closeInfo(): void;
}

function linesOf(point: MapPoint): string[] {
  if (point.address) return [point.address.replace(', ', '\n')];
  return hasPosition(point) ? [`${translate('Latitude')}: ${point.lat}`, `${translate('Longitude')}:${point.lng}`] : [];
}

function links(point: MapPoint & Position, actions: TipActions): TemplateResult {
  const at = { lat: point.lat, lng: point.lng };
  const isAway = point.name !== 'Current Location';
  const place = formatPlace(point);
  const commands = [
    { text: 'Street View', run: () => actions.toggleStreetView(at) },
    {
      text: 'Start Navigation',
      primary: true,
      visible: isAway && mapsApp.canNavigate(),
      run: () => map.navigate(place),
    },
    { text: 'Route to Here', visible: isAway, run: () => actions.toggleRoute(at) },
    { text: 'Get Directions', visible: isAway, run: () => actions.toggleDirections(at) },
  ];
  return html`
    <div class="mapLinks">
      ${commands.map((command) => button(command))}
      <a class="button quiet" href=${mapsApp.link(place)} @click=${actions.closeInfo}>${translate('Open in Maps')}</a>
    </div>`;
}

/** What a marker tells when it is tapped. */
export const mapTipTemplate = (point: MapPoint, actions: TipActions): TemplateResult => html`
  <div class="mapTip">
    <p><b>${translate(point.name || UNNAMED_PLACE)}</b><br />${strings.arrayToHtml(linesOf(point))}</p>
    ${hasPosition(point) ? links(point, actions) : nothing}
  </div>`;
