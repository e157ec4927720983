/*
 * Draws markers, routes and street views on one Google map. `plot` starts a new display: it clears
 * what the previous one showed, then sets the markers and the visible area. Routes and street
 * views arrive later, so both remember `plotCount` before they wait and compare it afterwards. The
 * markers share one info window, which comes from the caller.
 */
import { callWithTimeout, type GoogleTools } from './googleTools';
import type { MapCanvas, MapMarker } from './provider';

/** This is a function, because the options can only be created after Google Maps was loaded. */
const createMapOptions = (): google.maps.MapOptions => ({
  zoom: 7,
  center: { lat: 0, lng: 0 },
  mapTypeId: 'roadmap',
  mapTypeControl: true,
  mapTypeControlOptions: {
    position: google.maps.ControlPosition.TOP_RIGHT,
    style: google.maps.MapTypeControlStyle.DROPDOWN_MENU,
    mapTypeIds: ['roadmap', 'satellite', 'hybrid', 'terrain'],
  },
  zoomControl: true,
  streetViewControl: false,
  fullscreenControl: false,
  rotateControl: false,
  scaleControl: false,
});

const panoramaOptions: google.maps.StreetViewPanoramaOptions = {
  addressControl: false,
  enableCloseButton: false,
  fullscreenControl: false,
  motionTracking: false,
  motionTrackingControl: false,
};

export function createGoogleMap(
  element: HTMLElement,
  steps: HTMLElement,
  { info: infoWindow, directions }: GoogleTools,
): MapCanvas {
  const map = new google.maps.Map(element, createMapOptions());
  const streetViews = new google.maps.StreetViewService();
  const panorama = map.getStreetView();
  panorama.setOptions(panoramaOptions);
  directions.display.setPanel(steps);
  let markerRemovers: (() => void)[] = [];
  /** Increases with each `plot`. A route or picture that was requested before the last one is no longer shown. */
  let plotCount = 0;

  // Returns a function that undoes everything done here, so that `plot` can later take the marker
  // off the map.
  function addMarker({ lat, lng, title, pin: { x, y, ...symbol }, info }: MapMarker): () => void {
    // With `x` 12 and `y` 24, the symbol's own point (12, 24) sits on the marker's position.
    const icon = { ...symbol, anchor: new google.maps.Point(x, y) };
    const marker = new google.maps.Marker({ map, position: { lat, lng }, title, icon });
    const listener = marker.addListener('click', () => {
      // `info` is only called on a click, not when the marker is drawn.
      infoWindow.setContent(info() as Element);
      infoWindow.open(map, marker);
    });
    return () => {
      listener.remove();
      marker.setMap(null);
    };
  }

  return {
    plot(markers, corners) {
      plotCount++;
      infoWindow.close();
      directions.display.setMap(null);
      panorama.setVisible(false);
      // This must run before the list is replaced, or the old markers would stay on the map with
      // nothing left to remove them.
      for (const removeMarker of markerRemovers) removeMarker();
      markerRemovers = markers.map(addMarker);
      const bounds = new google.maps.LatLngBounds();
      for (const corner of corners) bounds.extend(corner);
      map.fitBounds(bounds);
    },

    closeInfo: () => infoWindow.close(),

    async showStreetView(location, radius) {
      const currentPlot = plotCount;
      const { status } = await callWithTimeout((onReply) => streetViews.getPanorama({ location, radius }, onReply));
      // If `plot` ran during the wait and raised the count from 3 to 4, for example, the picture
      // is outdated and stays hidden.
      if (status !== 'OK' || currentPlot !== plotCount) return false;
      panorama.setPosition(location);
      panorama.setVisible(true);
      return true;
    },

    hideStreetView: () => panorama.setVisible(false),

    async showRoute(origin, destination) {
      const currentPlot = plotCount;
      const { result, status } = await callWithTimeout<google.maps.DirectionsResult>((onReply) =>
        directions.service.route({ origin, destination, travelMode: google.maps.TravelMode.DRIVING }, onReply),
      );
      if (result && currentPlot === plotCount) {
        directions.display.setMap(map);
        directions.display.setDirections(result);
      }
      // An outdated route also returns its status, so a success doesn't prove that the route is
      // drawn.
      return status;
    },
  };
}
