import type { Page } from '@playwright/test';

/** Runs in the page, in place of the provider's library: markers are buttons, and all else is written out. */
function library(callback: string): void {
  type Place = { lat: number; lng: number };
  type Answer = (result: unknown, status: string) => void;
  const line = (parent: HTMLElement, textContent = '', tag = 'p') =>
    parent.appendChild(Object.assign(document.createElement(tag), { textContent }));

  class Chart {
    element: HTMLElement;
    view: HTMLElement;
    street: HTMLElement;
    constructor(element: HTMLElement) {
      this.element = element;
      this.view = line(element);
      this.street = line(element, 'The street');
      line(element, 'Map data of the provider');
    }
    fitBounds({ corners }: Bounds) {
      this.view.textContent = `View ${corners.map(({ lat, lng }) => `${lat.toFixed(3)},${lng.toFixed(3)}`).join(' ')}`;
    }
    getStreetView = () => ({
      setOptions() {},
      setPosition() {},
      setVisible: (on: boolean) => this.street.toggleAttribute('hidden', !on),
    });
  }

  class Bounds {
    corners: Place[] = [];
    extend = (corner: Place) => this.corners.push(corner);
  }

  class Marker {
    button: HTMLElement;
    constructor({ map, title }: { map: Chart; title: string }) {
      this.button = line(map.element, `Pin ${title}`, 'button');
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
    open = (map: Chart) => map.element.append(this.box);
    close = () => this.box.remove();
  }

  class Geocoder {
    geocode({ address }: { address: string }, answer: Answer) {
      const location = { lat: () => (address.includes('Overseas') ? 40 : 51.5), lng: () => -0.1 };
      if (address.includes('Nowhere')) answer(null, 'ZERO_RESULTS');
      else answer([{ geometry: { location } }], 'OK');
    }
  }

  class StreetViewService {
    getPanorama = ({ location }: { location: Place }, answer: Answer) =>
      answer({}, location.lat > 50 ? 'OK' : 'ZERO_RESULTS');
  }

  class DirectionsService {
    route = ({ origin }: { origin: Place }, answer: Answer) => answer({}, origin.lat > 50 ? 'OK' : 'ZERO_RESULTS');
  }

  class DirectionsRenderer {
    panel?: HTMLElement;
    drawn?: HTMLElement;
    setPanel(panel: HTMLElement) {
      this.panel = panel;
    }
    setMap(map: Chart | null) {
      this.drawn?.remove();
      if (map) this.drawn = line(map.element, 'The route');
    }
    setDirections = () => this.panel?.replaceChildren('Turn left');
  }

  const maps = {
    Map: Chart,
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

/** Gives the installation a key, and answers in the provider's place. Call it before the app starts. */
export async function mockMaps(page: Page): Promise<void> {
  await page.context().route('**/config.json', async (route) => {
    const installed = await (await route.fetch()).json();
    await route.fulfill({ json: { ...installed, mapsKey: 'practice' } });
  });
  await page.context().route('https://maps.googleapis.com/maps/api/js?*', (route) => {
    const callback = new URL(route.request().url()).searchParams.get('callback');
    return route.fulfill({ contentType: 'text/javascript', body: `(${library})(${JSON.stringify(callback)})` });
  });
}
