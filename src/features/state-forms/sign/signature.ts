import type { PointGroup } from 'signature_pad';

export interface Signature {
  signatureType: 'draw' | 'type';
  /** A PNG as a data URL. */
  signatureImage: string;
  /** On screen, in CSS pixels: the image has more, to be sharp in print. */
  width: number;
}

export interface Size {
  width: number;
  height: number;
}

/** Cuts a canvas to what is drawn on it. `undefined` if that is nothing. `ratio`: its pixels for each CSS pixel. */
export function cropped(canvas: HTMLCanvasElement, ratio: number, margin = 0) {
  const { width, height } = canvas;
  if (!width || !height) return undefined;
  const pixels = canvas.getContext('2d')!.getImageData(0, 0, width, height).data;
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      if (!pixels[(y * width + x) * 4 + 3]) continue;
      if (x < left) left = x;
      if (x > right) right = x;
      if (y < top) top = y;
      bottom = y;
    }
  if (right < 0) return undefined;
  const edge = Math.round(margin * ratio);
  const cut = document.createElement('canvas');
  cut.width = right - left + 1 + 2 * edge;
  cut.height = bottom - top + 1 + 2 * edge;
  cut.getContext('2d')!.drawImage(canvas, edge - left, edge - top);
  return { signatureImage: cut.toDataURL('image/png'), width: cut.width / ratio };
}

/** Fits strokes into another size, for a device that was rotated: as a whole, so that they look as they were drawn. */
export function fitted(strokes: readonly PointGroup[], from: Size, to: Size): PointGroup[] {
  const scale = Math.min(1, to.width / from.width, to.height / from.height);
  if (scale === 1) return [...strokes];
  return strokes.map((stroke) => ({
    ...stroke,
    dotSize: stroke.dotSize * scale,
    minWidth: stroke.minWidth * scale,
    maxWidth: stroke.maxWidth * scale,
    points: stroke.points.map((point) => ({ ...point, x: point.x * scale, y: point.y * scale })),
  }));
}
