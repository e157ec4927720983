const makeTools = () => ({
  geocoder: new google.maps.Geocoder(),
  info: new google.maps.InfoWindow(),
  directions: { service: new google.maps.DirectionsService(), display: new google.maps.DirectionsRenderer() },
});

export type GoogleTools = ReturnType<typeof makeTools>;

let made: GoogleTools | undefined;

/** The library's objects that everybody shares; none before it has come. */
export function googleTools(): GoogleTools | undefined {
  if (!made && typeof google !== 'undefined' && google.maps?.Geocoder) made = makeTools();
  return made;
}

export const REPLY_TIMEOUT = 15_000;

interface Answer<T> {
  result: T | null;
  status: string;
}

/** With a refused key, or on a line that has died, the library never calls back. */
export function callWithTimeout<T>(
  request: (answer: (result: T | null, status: string) => void) => unknown,
): Promise<Answer<T>> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, REPLY_TIMEOUT, { result: null, status: 'TIMEOUT' });
    const asked = request((result, status) => {
      clearTimeout(timer);
      resolve({ result: status === 'OK' ? result : null, status });
    });
    // The library tells of a failure twice; only the callback names its status.
    Promise.resolve(asked).catch(() => {});
  });
}
