import { Component, computed, input } from '@angular/core';

/**
 * Shows a message from the app. If it is HTML, Angular keeps the formatting and removes everything unsafe.
 */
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
  /** "5 < 6" isn't HTML. What `html` has escaped is, even without any formatting. */
  protected readonly isHtml = computed(() => /<\/?[a-z]|&(amp|lt|gt|quot|#39);/i.test(this.text()));
}
