import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmPillComponent } from '../../../ui/states/pill';
import { Fact, logSummary } from '../cards/log-summary';
import { VrmLogIconComponent } from './log-icon';

/** A short log, shown wherever it was recorded for something, such as a dose or a task. Its content is the buttons. */
@Component({
  selector: 'vrm-log-card',
  imports: [VrmIcon, VrmLogIconComponent, VrmPillComponent],
  template: `
    <vrm-log-icon [logId]="type()" />
    <div class="said">
      <b>{{ name() }}</b>
      <ul>
        @for (fact of facts(); track $index) {
          <li [class.alarming]="fact.isAlarming">
            @if (fact.isAlarming) {
              <vrm-icon name="alert" />
            }
            @if (fact.label) {
              <span>{{ fact.label }}</span>
            }
            {{ fact.text }}
            @if (fact.isNew) {
              <vrm-pill text="New" color="primary" />
            }
          </li>
        }
      </ul>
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
    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 0 var(--vrm-3);
    }
    li {
      font-variant-numeric: tabular-nums;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    li span {
      color: var(--vrm-text-soft);
    }
    .alarming,
    .alarming span {
      color: var(--vrm-danger-ink);
    }
    .alarming vrm-icon {
      width: 20px;
      height: 20px;
      vertical-align: text-bottom;
    }
    .icon-button {
      margin: -8px -8px -8px 0;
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
  protected readonly facts = computed(() => (logSummary[this.type()] as (log: object) => Fact[])(this.log()));

  protected press(event: Event) {
    event.stopPropagation();
    this.buttonClicked.emit(event);
  }
}
