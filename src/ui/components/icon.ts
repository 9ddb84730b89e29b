import { Component, input } from '@angular/core';
import { IconName } from './icon-names';

let loading: Promise<void> | undefined;

/**
 * Puts all shapes into the page, once; the first icon does it. Fetched one by one, an icon that first shows while the line is down would stay
 * away: the one that says so, for a start.
 */
export function loadIcons() {
  loading ??= fetchShapes().catch(() => {
    // the next one who needs icons tries again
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

/** The same shape for Ionic, which wants addresses. */
export function iconAddress(name: IconName) {
  const shape = document.getElementById(`icon-${name}`);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${shape?.innerHTML}</svg>`;
  return shape ? `data:image/svg+xml;utf8,${svg}` : undefined;
}

/** An icon in the colour of the text around it. It says nothing to a screen reader: the words beside it do. */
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
