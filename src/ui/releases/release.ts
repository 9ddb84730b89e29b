/*
 * Lays out one entry of the release notes from parts that a page nests in each other. The release
 * draws its heading and projects whatever stands between its tags; the paragraph, image and footer
 * are separate components meant for that place. They share no state: each gets its texts through
 * inputs, and only the image calls a service, to open its picture in the viewer.
 */
import { Component, inject, input } from '@angular/core';
import { VrmContactSupport } from '../components/contact-support';
import { ImageViewerService } from '../components/image-viewer';

/** A version in the release notes: its title, and below it the changes. */
@Component({
  selector: 'vrm-release',
  host: { '[attr.title]': 'null' },
  template: `
    @if (subtitle()) {
      <p class="soft">{{ subtitle() }}</p>
    }
    <header>
      <h2>{{ title() }}</h2>
      @if (codename()) {
        <span class="pill">{{ codename() }}</span>
      }
    </header>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--vrm-2);
      padding: var(--vrm-6) 0;
      border-bottom: 1px solid var(--vrm-edge);
    }
    :host(:first-child) {
      padding-top: 0;
    }
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--vrm-2);
    }
    h2,
    p {
      margin: 0;
    }
    h2 {
      font: var(--vrm-title);
    }
    p {
      font: var(--vrm-small);
    }
  `,
})
export class VrmReleaseComponent {
  /**
   * Written as a plain attribute, `title` would also stay on the host element and show as a
   * browser tooltip. The host binding to null removes it, while the input still gets the text.
   */
  readonly title = input('');
  /**
   * An empty text is falsy, so the template leaves out the whole paragraph, and with it the gap
   * that it would add.
   */
  readonly subtitle = input('');
  readonly codename = input('');
}

/**
 * The margin is zero because the release spaces its children with a flex gap. Its own rule for `p`
 * does not reach in here, as component styles are scoped.
 */
@Component({
  selector: 'vrm-release-paragraph',
  template: `<p><ng-content /></p>`,
  styles: `
    p {
      margin: 0;
    }
  `,
})
export class VrmReleaseParagraphComponent {}

/** A picture of a new feature. Tapping it shows it on the whole screen. */
@Component({
  selector: 'vrm-release-image',
  template: `
    <figure>
      <button type="button" (click)="viewer.openImageWithUrl(src())"><img [src]="src()" [alt]="caption()" /></button>
      <figcaption class="soft">{{ caption() }}</figcaption>
    </figure>
  `,
  styles: `
    figure {
      margin: 0;
      text-align: center;
    }
    button {
      padding: 0;
      border: 0;
      background: none;
      cursor: pointer;
    }
    img {
      max-width: 100%;
    }
    figcaption {
      font: var(--vrm-small);
    }
  `,
})
export class VrmReleaseImageComponent {
  /**
   * Used twice: for the picture in the text and as the address that the viewer opens on a tap.
   */
  readonly src = input.required<string>();
  readonly caption = input('');
  protected readonly viewer = inject(ImageViewerService);
}

/** Links to the full release notes and to support. */
@Component({
  selector: 'vrm-release-footer',
  imports: [VrmContactSupport],
  template: `
    @if (href()) {
      <p>
        Check out our
        <a class="text-link" [href]="href()" target="_blank" rel="noopener noreferrer">official release notes</a>
        for a more comprehensive overview.
      </p>
    }
    <p><vrm-contact-support [message]="help" /></p>
  `,
})
export class VrmReleaseFooterComponent {
  /**
   * Without it, only the line about support remains.
   */
  readonly href = input<string>();
  protected readonly help =
    'For additional information and training on any of the new features listed above, please contact';
}
