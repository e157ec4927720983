/** In decimal degrees. */
export interface Position {
  lat: number;
  lng: number;
}

/** `x` and `y` are the point of the outline (`path`) that is at the marker's position. */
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
  /** Returns the contents of the window that opens when the user taps the marker. */
  info(): Node;
}

export interface GeocodeResult {
  geometry: { location: Position };
}

interface AddressResult {
  formatted_address?: string;
}

export interface MapCanvas {
  /** Replaces all markers, removes the route, and shows the area between the two corners. */
  plot(markers: readonly MapMarker[], corners: readonly Position[]): void;
  closeInfo(): void;
  /** Returns false if there are no pictures of the street within this distance. */
  showStreetView(position: Position, metres: number): Promise<boolean>;
  hideStreetView(): void;
  /** Draws the route by car and lists its steps. Returns the status of the map provider: "OK" if there is a route. */
  showRoute(origin: Position, destination: Position): Promise<string>;
}

export interface MapProvider {
  /** After an error, this can be called again. */
  load(key: string): void;
  /** Prepares what all maps share. Returns whether the program of the service is loaded. */
  init(): boolean;
  /** Returns the positions of an address, the best one first. There are none if it is unknown or there is no reply. */
  geocode(address: string): Promise<GeocodeResult[]>;
  /** Returns the addresses at a position. Rejects if there is no reply. */
  reverseGeocode(position: Position, key: string): Promise<AddressResult[]>;
  /** The steps of a route are listed in the element `steps`. */
  createMap(element: HTMLElement, steps: HTMLElement): MapCanvas;
}
