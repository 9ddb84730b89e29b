/**
 * A point in signed decimal degrees, north and east being positive, and the reader that makes one
 * from pasted text. `readCoordinates` matches the text against two patterns, letter before or
 * letter after the number, and turns each half into an angle. It then works out which half is the
 * latitude, checks the ranges and gives back a point or undefined.
 */
export interface Point {
  latitude: number;
  longitude: number;
}

const DIRECTIONS = { N: 1, E: 1, S: -1, W: -1 };
type Direction = keyof typeof DIRECTIONS;

/** Degrees, with minutes and seconds if there are any: `34.05`, `34° 3' 8.5"` */
const SIZE = String.raw`([+-]?\d+(?:\.\d+)?)\s*°?(?:\s*(\d+(?:\.\d+)?)\s*['′’](?:\s*(\d+(?:\.\d+)?)\s*(?:["″”]|''))?)?`;
/**
 * The parts may be divided by a comma, a semicolon, spaces, or just the plus of the second number,
 * as in '-34.05+118.25'. The anchors make any leftover text fail the match.
 */
const pairOf = (part: string) => new RegExp(String.raw`^\(?\s*${part}(?:\s*[,;]\s*|\s+|(?=\+))${part}\s*\)?$`, 'i');
/**
 * Each half yields four groups: the letter, then degrees, minutes and seconds. `anglesIn` counts
 * on these positions.
 */
const DIRECTION_FIRST = pairOf(String.raw`([NSEW])\s*${SIZE}`);
/**
 * Here the letter is the fourth group of each half and may be missing, so plain numbers match this
 * pattern too.
 */
const DIRECTION_LAST = pairOf(String.raw`${SIZE}\s*([NSEW])?`);

interface Angle {
  degrees: number;
  direction?: Direction;
}

/**
 * Groups that did not match arrive as undefined and become zero minutes or seconds.
 */
function angle(direction: string | undefined, [degrees = '', minutes = '0', seconds = '0']: (string | undefined)[]) {
  const [whole, sixtieths, rest] = [Number(degrees), Number(minutes), Number(seconds)];
  // "-34 S" contradicts itself
  if (sixtieths >= 60 || rest >= 60 || (direction && degrees.startsWith('-'))) return undefined;
  const named = direction?.toUpperCase() as Direction | undefined;
  // The sign is taken from the text, because -0 is not less than 0 as a number: "-0° 30'" has to
  // become -0.5.
  const sign = named ? DIRECTIONS[named] : degrees.startsWith('-') ? -1 : 1;
  const size = Math.abs(whole) + sixtieths / 60 + rest / 3600;
  // Seven decimals cut off the noise of the divisions.
  return { degrees: Number((size * sign).toFixed(7)), direction: named } satisfies Angle;
}

function anglesIn(text: string) {
  const [, ...first] = DIRECTION_FIRST.exec(text) ?? [];
  if (first.length) return [angle(first[0], first.slice(1, 4)), angle(first[4], first.slice(5, 8))] as const;
  const [, ...last] = DIRECTION_LAST.exec(text) ?? [];
  // Without a match the first entry is undefined, and that alone makes the caller give up. The
  // second would be an angle of 0 degrees.
  return [last.length ? angle(last[3], last) : undefined, angle(last[7], last.slice(4, 7))] as const;
}

const isNorthSouth = ({ direction }: Angle) => direction === 'N' || direction === 'S';
const isEastWest = ({ direction }: Angle) => direction === 'E' || direction === 'W';

/**
 * Reads a pair of coordinates as maps copy it. Read whole or not at all: half of a pair would put the facility on another
 * continent, and everybody there would be locked out.
 */
export function readCoordinates(text: string): Point | undefined {
  const [first, second] = anglesIn(text.trim());
  if (!first || !second) return undefined;
  if ([first, second].every(isNorthSouth) || [first, second].every(isEastWest)) return undefined;
  // True when the longitude comes first. A letter on either half decides, as in '118.25, 34.05 N'.
  // With no letters, a first number beyond 90 cannot be a latitude, so '-118.25,34.05' is swapped,
  // while '34.05, 18.25' is taken as latitude first.
  const isTurned =
    isEastWest(first) ||
    isNorthSouth(second) ||
    (!first.direction && !second.direction && Math.abs(first.degrees) > 90);
  const [latitude, longitude] = (isTurned ? [second, first] : [first, second]).map(({ degrees }) => degrees) as [
    number,
    number,
  ];
  const isOnEarth = Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180;
  // A zero in either place is refused as well, so '0, 0' gives undefined.
  return isOnEarth && latitude && longitude ? { latitude, longitude } : undefined;
}
