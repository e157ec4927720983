import { html, render } from 'lit';
import { map } from '#core/maps/map';
import { findMapsError } from '#core/maps/mapsApi';
import type { MapPoint } from '#core/maps/points';
import { navigate } from '#core/navigation/navigate';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit, type Visit } from '#core/view/pages/visit';
import { logError } from '#database/log';
import { mapProvider } from '#device/maps/google';
import type { MapCanvas, MapMarker, Position } from '#device/maps/provider';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { mapTipTemplate } from '#templates/map/mapTipTemplate';
import { geocodePoints, type PlacedPoint, positionsToFit } from './mapPoints';

const STREET_VIEW_METRES = 50;
const NO_ROUTE = 'Could not retrieve directions at this time.';
const NO_ROAD =
  ' Please ensure you are connected to the internet, your GPS is enabled, and you' +
  ' are currently located on the same continent as the destination you are routing to.';
const nothingToShow = { title: 'Nothing to show', text: 'Tap the globe beside an address to see it on the map.' };

/** The provider draws into these two. They outlive the visits, since every new map is paid for. */
const mapElement = Object.assign(document.createElement('div'), { id: 'map' });
const routePanel = Object.assign(document.createElement('div'), { id: 'mapRoutePanel' });
let canvas: MapCanvas | undefined;

const state = createState({
  /** Stands in the place of the map. */
  notice: undefined as { title: string; text?: string } | undefined,
  isStreetViewOpen: false,
});
let hasPlot = false;

function leaveStreet(): void {
  canvas?.hideStreetView();
  state.isStreetViewOpen = false;
}

async function toggleStreetView(point?: Position): Promise<unknown> {
  const visit = currentVisit();
  if (state.isStreetViewOpen) {
    visit.setBackFunction();
    return leaveStreet();
  }
  if (!point || !canvas) return message.alert('No Coordinates available at this location.');
  canvas.closeInfo();
  state.isStreetViewOpen = await canvas.showStreetView(point, STREET_VIEW_METRES);
  if (visit.hasEnded) return leaveStreet();
  return state.isStreetViewOpen
    ? visit.setBackFunction(leaveStreet)
    : message.alert('No Street View available at this location.');
}

/** Answers whether a route is drawn. */
async function toggleRoute(point: Position): Promise<boolean> {
  const here = bb.get('mapGeoCoords');
  if (!canvas || !here) return false;
  const status = await currentVisit().throwIfEnded(canvas.route(here, point));
  if (status === 'OK') canvas.closeInfo();
  else await message.alert(NO_ROUTE + (status === 'ZERO_RESULTS' ? NO_ROAD : ' (%1)'), { params: status });
  return status === 'OK';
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

function markerOf(point: PlacedPoint): MapMarker {
  const { lat, lng, name, pin } = point;
  const info = () => {
    const tip = document.createElement('div');
    const closeInfo = () => canvas?.closeInfo();
    render(mapTipTemplate(point, { toggleStreetView, toggleRoute, toggleDirections, closeInfo }), tip);
    return tip;
  };
  return { lat, lng, pin, title: name, info };
}

function create(points: readonly PlacedPoint[]): void {
  hasPlot = points.length > 0;
  // Before the drawing: a hidden map has no size to fit its points into.
  state.notice = hasPlot ? undefined : nothingToShow;
  if (!hasPlot) return;
  canvas ??= mapProvider.createMap(mapElement, routePanel);
  canvas.plot(points.map(markerOf), positionsToFit(points));
}

async function plot(points: readonly MapPoint[], visit: Visit): Promise<void> {
  hasPlot = false;
  state.notice = { title: 'Please wait' };
  try {
    await map.getGeoCoords();
    create(await visit.throwIfEnded(geocodePoints(points)));
  } catch {
    if (visit.hasEnded) return;
    logError('Address: Could not plot points on map.');
    const failure = { title: 'Address is unavailable', text: 'Could not plot address on map.' };
    state.notice = failure;
    await visit.throwIfEnded(message.alert(failure.text, { title: failure.title }));
    navigate.goBack();
  }
}

const pointsOf = (kind?: string): readonly MapPoint[] =>
  ((kind === 'Address' || kind === 'Geolocation' || kind === 'Multi') && bb.get(`map${kind}`)) || [];

export const mapForm = {
  state,
  mapElement,
  toggleStreetView,
  toggleRoute,
  toggleDirections,

  show({ params, visit }: PageEvent): void {
    navigate.showWorkflow(false);
    const points = pointsOf(params.type);
    if (!map.allowMaps()) state.notice = findMapsError();
    // Not awaited: the busy indicator would hold the user here for as long as the provider takes.
    else if (points.length) void attempt('Address', () => plot(points, visit));
    else state.notice = hasPlot ? undefined : nothingToShow;
  },

  hide: leaveStreet,

  reset(): void {
    hasPlot = false;
    state.notice = nothingToShow;
  },
};
