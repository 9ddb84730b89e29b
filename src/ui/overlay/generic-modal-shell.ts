import { booleanAttribute, Component, EventEmitter, input, Output } from '@angular/core';
import { VrmModalFrame } from './modal-frame';

/**
 * The usual modal: a title, content, "Submit" and "Cancel". It doesn't close itself. A button only exists if somebody
 * listens to it.
 */
@Component({
  selector: 'vrm-generic-modal-shell',
  imports: [VrmModalFrame],
  host: { class: 'ion-page' },
  template: `
    @let cancels = cancelClicked.observed;
    <vrm-modal-frame
      [busy]="busy()"
      [title]="title()"
      [subtitle]="subtitle()"
      [hideClose]="hideClose() || !cancels"
      (closeClicked)="cancelClicked.emit()"
    >
      <ng-content />
      @if (cancels && !hideCancel()) {
        <button
          frame-action
          type="button"
          class="button button-outline"
          [disabled]="busy()"
          (click)="cancelClicked.emit()"
        >
          {{ cancelText() }}
        </button>
      }
      @if (submitClicked.observed && !hideSubmit()) {
        <button
          frame-action
          type="button"
          class="button button-main"
          [disabled]="disableSubmit() || busy()"
          (click)="submitClicked.emit()"
        >
          {{ submitText() }}
        </button>
      }
    </vrm-modal-frame>
  `,
})
export class VrmGenericModalShellComponent {
  readonly title = input.required<string>();
  readonly subtitle = input('');
  readonly submitText = input('Submit');
  readonly cancelText = input('Cancel');
  readonly hideClose = input(false, { transform: booleanAttribute });
  readonly hideSubmit = input(false, { transform: booleanAttribute });
  readonly hideCancel = input(false, { transform: booleanAttribute });
  readonly disableSubmit = input(false, { transform: booleanAttribute });
  /** While it is saving: see `VrmModalFrame`. */
  readonly busy = input(false);

  // a plain `EventEmitter`, because `output()` can't tell whether anybody listens
  @Output() readonly submitClicked = new EventEmitter<void>();
  @Output() readonly cancelClicked = new EventEmitter<void>();
}
