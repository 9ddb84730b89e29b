/** Coordinates in degrees. */
export interface Place {
  latitude: number;
  longitude: number;
}

const EARTH_RADIUS = 6_371_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The distance in meters between two places along the surface of the earth. */
export function distance(from: Place, to: Place) {
  const halfWay = (a: number, b: number) => Math.sin(radians(b - a) / 2) ** 2;
  const arc =
    halfWay(from.latitude, to.latitude) +
    Math.cos(radians(from.latitude)) * Math.cos(radians(to.latitude)) * halfWay(from.longitude, to.longitude);
  return 2 * EARTH_RADIUS * Math.asin(Math.sqrt(arc));
}
