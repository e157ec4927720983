/** Decimal degrees. */
export interface Position {
  lat: number;
  lng: number;
}

/** A marker's drawing; `x` and `y` are its tip, in the units of its outline. */
export interface Pin {
  path: string;
  x: number;
  y: number;
  rotation: number;
  scale: number;
  fillColor: string;
  fillOpacity: number;
  strokeColor: string;
  strokeWeight: number;
}

export interface MapMarker extends Position {
  title: string;
  pin: Pin;
  /** What its info window holds. */
  info(): Node;
}

export interface GeocodeResult {
  geometry: { location: Position };
}

interface Addressed {
  formatted_address?: string;
}

/** One map, with all that is drawn on it. */
export interface MapCanvas {
  /** Takes the place of all markers and of the route, and brings the two corners into view. */
  plot(markers: readonly MapMarker[], corners: readonly Position[]): void;
  closeInfo(): void;
  /** Answers whether there is a picture within so many metres. */
  showStreetView(position: Position, metres: number): Promise<boolean>;
  hideStreetView(): void;
  /** Draws the way by road and lists its steps. Answers the provider's status: "OK" when there is a way. */
  route(origin: Position, destination: Position): Promise<string>;
}

/** All that the app asks of whoever makes its maps. */
export interface MapProvider {
  /** Fetches the library, once; after a failure it may be asked again. */
  load(key: string): void;
  /** Makes what all maps share, the first time. Answers whether the library is there. */
  init(): boolean;
  /** The best match first; none when the address is unknown, or nobody answers. */
  geocode(address: string): Promise<GeocodeResult[]>;
  /** Rejects when nobody answers. */
  reverseGeocode(position: Position, key: string): Promise<Addressed[]>;
  createMap(element: HTMLElement, steps: HTMLElement): MapCanvas;
}
