import { Component, computed, input } from '@angular/core';
import { VrmIcon } from '../components/icon';

/**
 * "2 / 3", and a check mark once all are done, unless something was omitted. An icon tells residents from their doses or
 * tasks.
 */
@Component({
  selector: 'vrm-count',
  imports: [VrmIcon],
  host: { '[class.complete]': 'isComplete()' },
  template: `
    @let count = of();
    <span class="numbers">
      @if (isComplete()) {
        <vrm-icon name="check-circle" />
      }
      <span>{{ count.done }} / {{ count.all }}</span>
      @if (what() === 'residents') {
        <vrm-icon name="account-multiple" />
      }
      <span class="unseen">{{ what() }} done</span>
    </span>
    @if (group(); as group) {
      <small>{{ group }}</small>
    }
  `,
  styles: `
    :host {
      display: inline-grid;
      flex: none;
      justify-items: end;
      max-width: 50%;
      color: var(--vrm-text-soft);
      font: var(--vrm-label);
      font-variant-numeric: tabular-nums;
    }
    .numbers {
      display: flex;
      gap: var(--vrm-1);
      align-items: center;
    }
    small {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
      text-align: end;
      overflow-wrap: anywhere;
    }
    :host(.complete) {
      color: var(--vrm-given-ink);
    }
  `,
})
export class VrmCount {
  readonly of = input.required<{ done: number; all: number; omitted: number }>();
  protected readonly isComplete = computed(() => this.of().done === this.of().all && !this.of().omitted);
  readonly what = input('doses');
  /** Name of the group that it was counted in, if not for everybody. */
  readonly group = input<string>();
}
