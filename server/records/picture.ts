import { deflateSync, inflateSync } from 'node:zlib';

/** A picture in shades of gray, as PDF files hold them. */
export interface Picture {
  width: number;
  height: number;
  /** One byte for each pixel, compressed. */
  shades: Buffer;
}

const SIGNATURE = '89504e470d0a1a0a';
/** Samples of a pixel, by the color type of the file. Those with two or four end with the opacity. */
const SAMPLES: Record<number, number> = { 0: 1, 2: 3, 4: 2, 6: 4 };
const MOST_PIXELS = 16_000_000;

/** Reads a PNG as browsers write it: 8 bits, not interlaced. Whatever shines through is white, as on paper. */
export function readPng(file: Buffer): Picture {
  if (file.toString('hex', 0, 8) !== SIGNATURE) throw new Error('This is not a PNG');
  const parts: Buffer[] = [];
  for (let at = 8; at + 8 <= file.length;) {
    const length = file.readUInt32BE(at);
    if (file.toString('latin1', at + 4, at + 8) === 'IDAT') parts.push(file.subarray(at + 8, at + 8 + length));
    at += length + 12;
  }
  const [width, height] = [file.readUInt32BE(16), file.readUInt32BE(20)];
  const [bits, type, , , interlaced] = file.subarray(24, 29);
  const samples = SAMPLES[type!];
  if (!samples || bits !== 8 || interlaced || !width || !height || width * height > MOST_PIXELS)
    throw new Error('This kind of PNG is not supported');
  const size = height * (width * samples + 1);
  const lines = inflateSync(Buffer.concat(parts), { maxOutputLength: size });
  if (lines.length !== size) throw new Error('This PNG is damaged');
  return { width, height, shades: deflateSync(shadesOf(unfiltered(lines, width * samples, samples), samples)) };
}

/** Each line says how its bytes differ from those to the left and above. */
function unfiltered(lines: Buffer, perLine: number, samples: number) {
  const height = lines.length / (perLine + 1);
  const pixels = Buffer.alloc(height * perLine);
  for (let y = 0; y < height; y++) {
    const filter = lines[y * (perLine + 1)]!;
    for (let x = 0; x < perLine; x++) {
      const at = y * perLine + x;
      const left = x < samples ? 0 : pixels[at - samples]!;
      const above = y ? pixels[at - perLine]! : 0;
      const corner = y && x >= samples ? pixels[at - perLine - samples]! : 0;
      pixels[at] = lines[y * (perLine + 1) + 1 + x]! + expected(filter, left, above, corner);
    }
  }
  return pixels;
}

function expected(filter: number, left: number, above: number, corner: number) {
  if (filter === 1) return left;
  if (filter === 2) return above;
  if (filter === 3) return (left + above) >> 1;
  if (filter !== 4) return 0;
  // the neighbor that is nearest to what all three suggest
  const toLeft = Math.abs(above - corner);
  const toAbove = Math.abs(left - corner);
  const toCorner = Math.abs(left + above - 2 * corner);
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}

function shadesOf(pixels: Buffer, samples: number) {
  const shades = Buffer.alloc(pixels.length / samples);
  for (let at = 0; at < shades.length; at++) {
    const first = at * samples;
    const shade =
      samples < 3 ? pixels[first]! : 0.3 * pixels[first]! + 0.59 * pixels[first + 1]! + 0.11 * pixels[first + 2]!;
    const opacity = samples % 2 ? 1 : pixels[first + samples - 1]! / 255;
    shades[at] = Math.round(255 - (255 - shade) * opacity);
  }
  return shades;
}
