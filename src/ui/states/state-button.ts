import { booleanAttribute, Component, computed, inject, input, OnInit, output } from '@angular/core';
import { logger } from '../../core/logging/logger';
import { VrmIcon } from '../components/icon';
import { OverlayService } from '../overlay/overlay.service';
import type { StateOption } from './state-picker';

/**
 * Shows the state of a record and lets the user request another one. With two states a tap requests the other one, with
 * more it opens a menu. The button changes only after its owner has updated the record.
 */
@Component({
  selector: 'vrm-state-button',
  imports: [VrmIcon],
  template: `
    @let state = current();
    <button
      type="button"
      [attr.aria-label]="(state?.label ?? 'No state') + '. Change state'"
      [class]="state ? 'ion-color-' + state.color : ''"
      [class.filled]="state && !state.outlined"
      [class.with-label]="showLabel()"
      [title]="state?.label ?? ''"
      (click)="ask($event)"
    >
      <span>
        <vrm-icon [name]="state?.icon ?? 'check'" />
        @if (showLabel()) {
          {{ state?.label }}
        }
      </span>
    </button>
  `,
  styleUrl: './state-button.css',
})
export class VrmStateButtonComponent<Id = string> implements OnInit {
  readonly states = input.required<readonly StateOption<Id>[]>();
  readonly value = input<Id | null>();
  readonly showLabel = input(false, { transform: booleanAttribute });
  /** The id of the requested state. */
  readonly changed = output<Id>();

  private readonly overlay = inject(OverlayService);
  protected readonly current = computed(() => this.states().find(({ id }) => id === this.value()));

  ngOnInit() {
    logger.assert(this.states().length > 1, '2 or more state must be provided to the state button');
  }

  protected async ask(event: Event) {
    // in a clickable row, the click must not reach the row
    event.stopPropagation();
    const states = this.states();
    const wanted = states.length === 2 ? states.find(({ id }) => id !== this.value()) : await this.pick(event);
    if (wanted) this.changed.emit(wanted.id);
  }

  private pick(event: Event) {
    const load = () => import('./state-picker');
    const inputs = { states: this.states(), selected: this.current() };
    return this.overlay.showPopover<StateOption<Id>>(load, inputs, { event });
  }
}
