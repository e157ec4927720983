import { bb } from '#session/bb';
import { current } from '#session/current';

interface Whereabouts {
  User: string;
  Geo: string;
  Vehicle: string;
}

/** Completes a message's header with what it does not say itself: the user, where he is, and in which vehicle. */
export function forceDetails<H extends object>(header: H): H & Whereabouts {
  const details = header as H & Whereabouts;
  const { user, vehicle } = current;
  details.User ||= user.payid;
  details.Geo ||= bb.get('mapGeoString') || '';
  details.Vehicle ||= vehicle.cnumber;
  return details;
}
