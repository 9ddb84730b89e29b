/*
 * Renders one log as a bordered strip: its icon, name and facts, then whatever the parent
 * projects, and on request a button with a cross. Name and facts are both looked up by the type,
 * so the type and the log have to belong together. A press is only handed on to the parent; the
 * log itself is not changed or deleted here.
 */
import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLogFacts } from '../cards/log-facts';
import { factsOf } from '../definitions/log-definitions';
import { VrmLogIconComponent } from './log-icon';

/** A short log, shown wherever it was recorded for something, such as a dose or a task. Its content is the buttons. */
@Component({
  selector: 'vrm-log-card',
  imports: [VrmIcon, VrmLogFacts, VrmLogIconComponent],
  template: `
    <vrm-log-icon [logId]="type()" />
    <div class="said">
      <b>{{ name() }}</b>
      <vrm-log-facts [facts]="facts()" />
    </div>
    <ng-content />
    @if (showButton()) {
      <button type="button" class="icon-button" [attr.aria-label]="'Remove ' + name() + ' log'" (click)="press($event)">
        <vrm-icon name="close" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--vrm-3);
      min-width: 0;
      padding: var(--vrm-3);
      border: 1px solid var(--vrm-edge);
      border-radius: var(--vrm-round);
      background: var(--vrm-card);
    }
    .said {
      flex: 1;
      align-self: center;
      min-width: 0;
    }
    b {
      font: var(--vrm-label);
    }
    :host ::ng-deep .icon-button {
      margin: -8px -8px -8px -4px;
    }
  `,
})
export class VrmLogCardComponent {
  readonly type = input.required<LogTypeId>();
  /** A record of that type. */
  readonly log = input.required<object>();
  /** Shows a button to remove the log. */
  readonly showButton = input(false, { transform: booleanAttribute });
  readonly buttonClicked = output<Event>();

  protected readonly name = computed(() => logDetails[this.type()].name);
  protected readonly facts = computed(() => factsOf(this.type(), this.log(), 'card'));

  protected press(event: Event) {
    // Keeps the click from bubbling up to an element around the card, which would otherwise handle
    // the same tap too. The event is still passed on, so that the parent can use it.
    event.stopPropagation();
    this.buttonClicked.emit(event);
  }
}
