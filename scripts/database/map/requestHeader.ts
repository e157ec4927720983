import { bb } from '#session/bb';
import { current } from '#session/current';

interface UserDetails {
  User: string;
  Geo: string;
  Vehicle: string;
}

/** Adds the details that are missing in the given header. */
export function forceDetails<H extends object>(header: H): H & UserDetails {
  const details = header as H & UserDetails;
  const { user, vehicle } = current;
  const position = bb.get('mapGeoString'); // such as "51.5,-0.1"
  details.User ||= user.payid;
  details.Geo ||= position || '';
  details.Vehicle ||= vehicle.cnumber;
  return details;
}
