import { callWithTimeout, type GoogleTools } from './googleTools';
import type { MapCanvas, MapMarker } from './provider';

const mapOptions = (): google.maps.MapOptions => ({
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
  { info, directions }: GoogleTools,
): MapCanvas {
  const map = new google.maps.Map(element, mapOptions());
  const streetViews = new google.maps.StreetViewService();
  const panorama = map.getStreetView();
  panorama.setOptions(panoramaOptions);
  directions.display.setPanel(steps);
  let removers: (() => void)[] = [];
  /** Counts the plots: what was asked for on an earlier one is not drawn on this. */
  let plots = 0;

  function place({ lat, lng, title, pin: { x, y, ...symbol }, info: content }: MapMarker): () => void {
    const icon = { ...symbol, anchor: new google.maps.Point(x, y) };
    const marker = new google.maps.Marker({ map, position: { lat, lng }, title, icon });
    const listener = marker.addListener('click', () => {
      info.setContent(content() as Element);
      info.open(map, marker);
    });
    return () => {
      listener.remove();
      marker.setMap(null);
    };
  }

  return {
    plot(markers, corners) {
      plots++;
      info.close();
      directions.display.setMap(null);
      panorama.setVisible(false);
      for (const remove of removers) remove();
      removers = markers.map(place);
      const bounds = new google.maps.LatLngBounds();
      for (const corner of corners) bounds.extend(corner);
      map.fitBounds(bounds);
    },

    closeInfo: () => info.close(),

    async showStreetView(location, radius) {
      const plot = plots;
      const { status } = await callWithTimeout((answer) => streetViews.getPanorama({ location, radius }, answer));
      if (status !== 'OK' || plot !== plots) return false;
      panorama.setPosition(location);
      panorama.setVisible(true);
      return true;
    },

    hideStreetView: () => panorama.setVisible(false),

    async route(origin, destination) {
      const plot = plots;
      const { result, status } = await callWithTimeout<google.maps.DirectionsResult>((answer) =>
        directions.service.route({ origin, destination, travelMode: google.maps.TravelMode.DRIVING }, answer),
      );
      if (result && plot === plots) {
        directions.display.setMap(map);
        directions.display.setDirections(result);
      }
      return status;
    },
  };
}
