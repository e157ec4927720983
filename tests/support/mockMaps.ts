import type { Page } from '@playwright/test';

/**
 * Runs in the page instead of the library of the map provider. It draws no map: a marker is a button, and everything
 * else is written as text, so that a journey can read it. Calls the app's function with the name `callback` when it is
 * ready, as the real library does.
 */
function mockLibrary(callback: string): void {
  type Position = { lat: number; lng: number };
  type ResultCallback = (result: unknown, status: string) => void;
  const addText = (parent: HTMLElement, textContent = '', tag = 'p') =>
    parent.appendChild(Object.assign(document.createElement(tag), { textContent }));

  class MockMap {
    element: HTMLElement;
    visibleArea: HTMLElement;
    streetView: HTMLElement;
    constructor(element: HTMLElement) {
      this.element = element;
      this.visibleArea = addText(element);
      this.streetView = addText(element, 'The street');
      addText(element, 'Map data of the provider');
    }
    fitBounds({ corners }: Bounds) {
      this.visibleArea.textContent = `View ${corners.map(({ lat, lng }) => `${lat.toFixed(3)},${lng.toFixed(3)}`).join(' ')}`;
    }
    getStreetView = () => ({
      setOptions() {},
      setPosition() {},
      setVisible: (isVisible: boolean) => this.streetView.toggleAttribute('hidden', !isVisible),
    });
  }

  class Bounds {
    corners: Position[] = [];
    extend = (corner: Position) => this.corners.push(corner);
  }

  class Marker {
    button: HTMLElement;
    constructor({ map, title }: { map: MockMap; title: string }) {
      this.button = addText(map.element, `Pin ${title}`, 'button');
    }
    addListener(name: string, listener: () => void) {
      this.button.addEventListener(name, listener);
      return { remove: () => this.button.removeEventListener(name, listener) };
    }
    setMap = () => this.button.remove();
  }

  class InfoWindow {
    box = document.createElement('div');
    setContent = (content: Node) => this.box.replaceChildren(content);
    open = (map: MockMap) => map.element.append(this.box);
    close = () => this.box.remove();
  }

  /** Finds all addresses in England, except that "Overseas" is further south and "Nowhere" isn't found. */
  class Geocoder {
    geocode({ address }: { address: string }, onResult: ResultCallback) {
      const location = { lat: () => (address.includes('Overseas') ? 40 : 51.5), lng: () => -0.1 };
      if (address.includes('Nowhere')) onResult(null, 'ZERO_RESULTS');
      else onResult([{ geometry: { location } }], 'OK');
    }
  }

  /** Has pictures of the streets in England, but not further south. */
  class StreetViewService {
    getPanorama = ({ location }: { location: Position }, onResult: ResultCallback) =>
      onResult({}, location.lat > 50 ? 'OK' : 'ZERO_RESULTS');
  }

  /** Finds a route from each place in England, but not from further south. */
  class DirectionsService {
    route = ({ origin }: { origin: Position }, onResult: ResultCallback) =>
      onResult({}, origin.lat > 50 ? 'OK' : 'ZERO_RESULTS');
  }

  class DirectionsRenderer {
    panel?: HTMLElement;
    routeText?: HTMLElement;
    setPanel(panel: HTMLElement) {
      this.panel = panel;
    }
    setMap(map: MockMap | null) {
      this.routeText?.remove();
      if (map) this.routeText = addText(map.element, 'The route');
    }
    setDirections = () => this.panel?.replaceChildren('Turn left');
  }

  const maps = {
    Map: MockMap,
    LatLngBounds: Bounds,
    Marker,
    InfoWindow,
    Point: Object,
    Geocoder,
    StreetViewService,
    DirectionsService,
    DirectionsRenderer,
    ControlPosition: {},
    MapTypeControlStyle: {},
    TravelMode: { DRIVING: 'DRIVING' },
  };
  Reflect.set(globalThis, 'google', { maps });
  Reflect.get(globalThis, callback)();
}

/** Call this before the app starts. The app shows no maps without a `mapsKey`. */
export async function mockMaps(page: Page): Promise<void> {
  await page.context().route('**/config.json', async (route) => {
    const config = await (await route.fetch()).json();
    await route.fulfill({ json: { ...config, mapsKey: 'practice' } });
  });
  await page.context().route('https://maps.googleapis.com/maps/api/js?*', (route) => {
    const callback = new URL(route.request().url()).searchParams.get('callback');
    return route.fulfill({ contentType: 'text/javascript', body: `(${mockLibrary})(${JSON.stringify(callback)})` });
  });
}
