const createTools = () => ({
  geocoder: new google.maps.Geocoder(),
  info: new google.maps.InfoWindow(),
  directions: { service: new google.maps.DirectionsService(), display: new google.maps.DirectionsRenderer() },
});

export type GoogleTools = ReturnType<typeof createTools>;

let tools: GoogleTools | undefined;

/** Returns the objects of Google Maps that all maps share, or undefined if Google Maps isn't loaded yet. */
export function googleTools(): GoogleTools | undefined {
  if (!tools && typeof google !== 'undefined' && google.maps?.Geocoder) tools = createTools();
  return tools;
}

/** In milliseconds. */
export const REPLY_TIMEOUT = 15_000;

interface Reply<T> {
  result: T | null;
  status: string;
}

/**
 * Sends a request to Google Maps and returns its result. After 15 seconds, the status is "TIMEOUT", because Google Maps
 * never calls back if its key is refused or the connection is lost.
 */
export function callWithTimeout<T>(
  sendRequest: (onReply: (result: T | null, status: string) => void) => unknown,
): Promise<Reply<T>> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, REPLY_TIMEOUT, { result: null, status: 'TIMEOUT' });
    const request = sendRequest((result, status) => {
      clearTimeout(timer);
      resolve({ result: status === 'OK' ? result : null, status });
    });
    // Google Maps reports an error twice. Ignore the rejected promise, because only the callback gets the status.
    Promise.resolve(request).catch(() => {});
  });
}
