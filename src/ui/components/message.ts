import { Component, computed, input } from '@angular/core';

/** A message of ours or of the server, which may be HTML: Angular leaves the formatting and takes out the rest. */
@Component({
  selector: 'vrm-message',
  template: `
    @if (isHtml()) {
      <div class="prose" [innerHTML]="text()"></div>
    } @else {
      <p class="prose-plain">{{ text() }}</p>
    }
  `,
  styles: `
    :host {
      display: block;
      overflow-wrap: anywhere;
    }
  `,
})
export class VrmMessage {
  readonly text = input.required<string>();
  /** "5 < 6" is none. */
  protected readonly isHtml = computed(() => /<\/?[a-z]/i.test(this.text()));
}
