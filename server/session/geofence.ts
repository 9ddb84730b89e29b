import { FeathersError } from '@feathersjs/errors';
import type { Fields } from '../records/relations.ts';
import type { Session } from './session.ts';

type Fence = NonNullable<Session['fence']>;

/** Meters between two points on a sphere, which is accurate enough for a facility. */
export function distance(a: Fence['point'], b: Fence['point']) {
  const rad = (degrees: number) => (degrees * Math.PI) / 180;
  const half = (x: number, y: number) => Math.sin(rad(x - y) / 2) ** 2;
  const h =
    half(a.latitude, b.latitude) +
    Math.cos(rad(a.latitude)) * Math.cos(rad(b.latitude)) * half(a.longitude, b.longitude);
  return 2 * 6_371_000 * Math.asin(Math.sqrt(h));
}

/** Whether a user with this position may work. False for those who don't share theirs. */
export const isOnPremises = ({ point, radius }: Fence, geolocation?: Fields | null) =>
  !!geolocation?.location && distance(geolocation.location, point) <= radius;

/** Refuses users who have to be on the premises and are not, or don't share their location. */
export function checkPosition(fence: Fence, geolocation?: Fields) {
  if (isOnPremises(fence, geolocation)) return;
  const message = 'You can only use Verimo while you are at the facility';
  throw new FeathersError(message, 'GeofenceViolation', 400, 'geofence-violation-error', {});
}
