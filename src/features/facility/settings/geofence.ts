import type { Point } from './coordinates';

/** The area in which staff with a role for the premises can use the app. */
export interface Geofence {
  point?: Point | null;
  /** In meters. */
  radius?: number | null;
  /** When it was switched on or last moved. `null` while it is off. */
  enabledOn: string | null;
}

const isCoordinate = (degrees: number | undefined, limit: number) => !!degrees && Math.abs(degrees) <= limit;

/** An area around nowhere would lock everybody out. */
export const hasPlace = ({ point, radius }: Partial<Geofence>) =>
  isCoordinate(point?.latitude, 90) && isCoordinate(point?.longitude, 180) && (radius ?? 0) > 0;
