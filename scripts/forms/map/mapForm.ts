import { html, render } from 'lit';
import { map } from '#core/maps/map';
import { findMapsError } from '#core/maps/mapsApi';
import type { MapPoint } from '#core/maps/points';
import { navigate } from '#core/navigation/navigate';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit, type PageVisit } from '#core/view/pages/visit';
import { logError } from '#database/log';
import { mapProvider } from '#device/maps/google';
import type { MapCanvas, MapMarker, Position } from '#device/maps/provider';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { mapTipTemplate } from '#templates/map/mapTipTemplate';
import { geocodePoints, type PlacedPoint, positionsToFit } from './mapPoints';

/** In metres. */
const STREET_VIEW_DISTANCE = 50;
const ROUTE_FAILED_TEXT = 'Could not retrieve directions at this time.';
const NO_ROUTE_TEXT =
  ' Please ensure you are connected to the internet, your GPS is enabled, and you' +
  ' are currently located on the same continent as the destination you are routing to.';
const emptyNotice = { title: 'Nothing to show', text: 'Tap the globe beside an address to see it on the map.' };

/**
 * The map provider draws into these two elements. They are kept when the user leaves the page, because the provider
 * charges for each new map.
 */
const mapElement = Object.assign(document.createElement('div'), { id: 'map' });
const routePanel = Object.assign(document.createElement('div'), { id: 'mapRoutePanel' });
let canvas: MapCanvas | undefined;

const state = createState({
  /** The text that is shown instead of the map. */
  notice: undefined as { title: string; text?: string } | undefined,
  isStreetViewOpen: false,
});
/** If the page opens without new places, the map still shows the last ones. */
let hasPoints = false;

function hideStreetView(): void {
  canvas?.hideStreetView();
  state.isStreetViewOpen = false;
}

async function toggleStreetView(point?: Position): Promise<unknown> {
  const visit = currentVisit();
  if (state.isStreetViewOpen) {
    visit.setBackFunction(); // the back button leaves the page again
    return hideStreetView();
  }
  if (!point || !canvas) return message.alert('No Coordinates available at this location.');
  canvas.closeInfo();
  state.isStreetViewOpen = await canvas.showStreetView(point, STREET_VIEW_DISTANCE);
  if (visit.hasEnded) return hideStreetView();
  return state.isStreetViewOpen
    ? visit.setBackFunction(hideStreetView)
    : message.alert('No Street View available at this location.');
}

async function toggleRoute(destination: Position): Promise<boolean> {
  const currentPosition = bb.get('mapGeoCoords');
  if (!canvas || !currentPosition) return false;
  const status = await currentVisit().throwIfEnded(canvas.showRoute(currentPosition, destination));
  if (status === 'OK') {
    canvas.closeInfo();
    return true;
  }
  const reason = status === 'ZERO_RESULTS' ? NO_ROUTE_TEXT : ' (%1)';
  await message.alert(ROUTE_FAILED_TEXT + reason, { params: status });
  return false;
}

async function toggleDirections(point: Position): Promise<void> {
  if (!(await toggleRoute(point))) return;
  await modals.show((close) => ({
    id: 'mapRoute',
    title: 'Directions',
    layout: 'full',
    content: html`<div class="pane" tabindex="0">${routePanel}</div>`,
    buttons: [{ text: 'Back', icon: 'back', run: () => close() }],
  }));
}

function createMarker(point: PlacedPoint): MapMarker {
  const { lat, lng, name, pin } = point;
  const createInfo = () => {
    const infoElement = document.createElement('div');
    const closeInfo = () => canvas?.closeInfo();
    render(
      mapTipTemplate(point, { toggleStreetView, toggleRoute, toggleDirections, closePopup: closeInfo }),
      infoElement,
    );
    return infoElement;
  };
  return { lat, lng, pin, title: name, info: createInfo };
}

function drawPoints(points: readonly PlacedPoint[]): void {
  hasPoints = points.length > 0;
  // Show the map before drawing the places. While the map is hidden, it has no size, so it couldn't zoom to them.
  state.notice = hasPoints ? undefined : emptyNotice;
  if (!hasPoints) return;
  canvas ??= mapProvider.createMap(mapElement, routePanel);
  canvas.plot(points.map(createMarker), positionsToFit(points));
}

async function showPoints(points: readonly MapPoint[], visit: PageVisit): Promise<void> {
  hasPoints = false;
  state.notice = { title: 'Please wait' };
  try {
    await map.getGeoCoords(); // stores the position of the device, where routes begin
    drawPoints(await visit.throwIfEnded(geocodePoints(points)));
  } catch {
    if (visit.hasEnded) return;
    logError('Address: Could not plot points on map.');
    const failure = { title: 'Address is unavailable', text: 'Could not plot address on map.' };
    state.notice = failure;
    await visit.throwIfEnded(message.alert(failure.text, { title: failure.title }));
    navigate.goBack();
  }
}

/** The page that opens the map stores the places under their kind, and names the kind in the address. */
const getPoints = (kind?: string): readonly MapPoint[] =>
  ((kind === 'Address' || kind === 'Geolocation' || kind === 'Multi') && bb.get(`map${kind}`)) || [];

export const mapForm = {
  state,
  mapElement,
  toggleStreetView,
  toggleRoute,
  toggleDirections,

  show({ params, visit }: PageEvent): void {
    navigate.showWorkflow(false);
    const points = getPoints(params.type);
    if (!map.allowMaps()) state.notice = findMapsError();
    // Don't wait for this, because the spinner would keep the user here until the map provider has replied.
    else if (points.length) void attempt('Address', () => showPoints(points, visit));
    else state.notice = hasPoints ? undefined : emptyNotice;
  },

  hide: hideStreetView,

  reset(): void {
    hasPoints = false;
    state.notice = emptyNotice;
  },
};
