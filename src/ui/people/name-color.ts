import { signal } from '@angular/core';

const colors = new Map<string, ReturnType<typeof signal<string | undefined>>>();

/**
 * The background color of a person's initials. It depends on the name alone, so it is the same on every device, and is
 * always dark enough for white letters.
 */
export function nameColor(name: string) {
  const known = colors.get(name);
  if (known) return known.asReadonly();
  const color = signal<string | undefined>(undefined);
  colors.set(name, color);
  // browsers only offer this on secure pages; without it, initials have the area's color
  void globalThis.crypto?.subtle?.digest('SHA-256', new TextEncoder().encode(name)).then((digest) => {
    const hue = (new DataView(digest).getUint32(0) >>> 8) % 360;
    color.set(`hsl(${hue} 55% 30%)`);
  });
  return color.asReadonly();
}
