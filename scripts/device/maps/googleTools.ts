const createTools = () => ({
  geocoder: new google.maps.Geocoder(),
  info: new google.maps.InfoWindow(),
  directions: { service: new google.maps.DirectionsService(), display: new google.maps.DirectionsRenderer() },
});

export type GoogleTools = ReturnType<typeof createTools>;

let tools: GoogleTools | undefined;

/** Returns undefined until Google Maps is loaded. */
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

/** Google Maps never calls back if its key is refused or the connection is lost. The status is then "TIMEOUT". */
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
