import { signal } from '@angular/core';

const colors = new Map<string, ReturnType<typeof signal<string | undefined>>>();

/**
 * The colour of a person's initials, the same on every device: it comes from the name alone. Dark enough for white
 * letters, whatever the hue.
 */
export function nameColor(name: string) {
  const known = colors.get(name);
  if (known) return known.asReadonly();
  const color = signal<string | undefined>(undefined);
  colors.set(name, color);
  // browsers offer it on secure pages only; without it, initials have the colour of the area
  void globalThis.crypto?.subtle?.digest('SHA-256', new TextEncoder().encode(name)).then((digest) => {
    const hue = (new DataView(digest).getUint32(0) >>> 8) % 360;
    color.set(`hsl(${hue} 55% 30%)`);
  });
  return color.asReadonly();
}
