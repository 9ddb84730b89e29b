import { Component, input } from '@angular/core';
import { IconName } from './icon-names';

let loading: Promise<void> | undefined;

/**
 * Loads all icon shapes at once, with the first icon. If each were loaded on first use, the icon for a lost connection
 * could never appear.
 */
export function loadIcons() {
  loading ??= fetchShapes().catch(() => {
    // allows the next icon to try again
    loading = undefined;
  });
  return loading;
}

async function fetchShapes() {
  const reply = await fetch('assets/icons.svg');
  if (!reply.ok) throw new Error(reply.statusText);
  const shapes = new DOMParser().parseFromString(await reply.text(), 'image/svg+xml').documentElement;
  shapes.setAttribute('aria-hidden', 'true');
  document.body.append(shapes);
}

/** The same shape as a URL, for Ionic. */
export function iconUrl(name: IconName) {
  const shape = document.getElementById(`icon-${name}`);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${shape?.innerHTML}</svg>`;
  return shape ? `data:image/svg+xml;utf8,${svg}` : undefined;
}

/** An icon in the color of the surrounding text. Screen readers skip it, so put words beside it. */
@Component({
  selector: 'vrm-icon',
  template: `<svg aria-hidden="true"><use [attr.href]="'#icon-' + name()" /></svg>`,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      width: 24px;
      height: 24px;
    }
    svg {
      width: 100%;
      height: 100%;
      fill: currentColor;
    }
  `,
})
export class VrmIcon {
  readonly name = input.required<IconName>();

  constructor() {
    void loadIcons();
  }
}
