import { booleanAttribute, Component, input, model, output } from '@angular/core';
import { FormCheckboxControl } from '@angular/forms/signals';
import { MatSlideToggle, MatSlideToggleChange } from '@angular/material/slide-toggle';

let count = 0;

/**
 * A labeled switch that takes effect at once. Tapping the label does nothing, to avoid accidental changes, unless it is a
 * `button`: for choices that change no record.
 */
@Component({
  selector: 'vrm-toggle-item',
  imports: [MatSlideToggle],
  template: `
    <label [id]="id" [attr.for]="button() ? toggle.buttonId : null"><ng-content /></label>
    <mat-slide-toggle
      #toggle
      hideIcon
      [aria-labelledby]="id"
      [checked]="checked()"
      [disabled]="disabled()"
      (change)="move($event)"
    />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--vrm-4);
      min-height: 56px;
      padding: 0 var(--vrm-4);
    }
    label[for] {
      flex: 1;
      padding-block: var(--vrm-4);
      cursor: pointer;
    }
  `,
})
export class VrmToggleItemComponent implements FormCheckboxControl {
  readonly checked = model(false);
  readonly button = input(false, { transform: booleanAttribute });
  readonly disabled = input(false);
  readonly touch = output<void>();
  /** Called before a change. If it resolves to `true`, the switch moves back. */
  readonly shouldCancelChange =
    input<(event: MatSlideToggleChange) => boolean | undefined | Promise<boolean | undefined>>();
  readonly vrmChange = output<MatSlideToggleChange>();

  protected readonly id = `vrm-toggle-item-${++count}`;

  protected async move(event: MatSlideToggleChange) {
    if (await this.shouldCancelChange()?.(event)) {
      event.source.checked = this.checked();
      return;
    }
    this.checked.set(event.checked);
    this.vrmChange.emit(event);
    this.touch.emit();
  }
}
