/*
 * Draws the round button for the response to one as-needed dose and tells its parent when it is
 * pressed, without changing the dose itself. Whether the dose has a response decides both the look
 * and the spoken label, which is computed from the dose and the resident's name in the store.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../core/doses/texts';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import type { PrnGraph } from '../prn/prn';

/** Records or corrects the response to a dose. Outlined while there is none, filled afterwards. */
@Component({
  selector: 'vrm-response-button',
  imports: [VrmIcon],
  template: `
    <button
      type="button"
      class="icon-button"
      [attr.aria-label]="label()"
      [disabled]="!permissions.hasPermission('medication.prn.update')"
      (click)="pressed.emit()"
    >
      <span [class.answered]="prn().response"><vrm-icon name="check" /></span>
    </button>
  `,
  styles: `
    :host {
      position: relative;
      z-index: 1;
      /* centered on the first line, where other rows have a picture */
      margin: calc(14px - var(--vrm-target) / 2) calc(20px - var(--vrm-target) / 2) 0;
    }
    span {
      display: grid;
      place-items: center;
      width: 32px;
      height: 32px;
      border: 2px dashed var(--vrm-control-edge);
      border-radius: 50%;
      color: var(--vrm-text-soft);
    }
    span.answered {
      border: 0;
      background: var(--vrm-accent);
      color: var(--vrm-on-accent);
    }
    vrm-icon {
      width: 20px;
      height: 20px;
    }
  `,
})
export class VrmResponseButton {
  readonly prn = input.required<PrnGraph>();
  /** The action once there is a response: "Clear" or "Correct". */
  readonly verb = input('Correct');
  /**
   * Carries no value, as the parent knows which dose it passed in. Without the permission the
   * button is disabled, so a click emits nothing.
   */
  readonly pressed = output();

  protected readonly permissions = inject(PermissionService);
  /**
   * A signal that holds a function, hence the two calls in `label`: the first reads the signal,
   * the second looks up the resident.
   */
  private readonly nameOf = inject(Store).selectSignal(ResidentsSelectors.selectNameOf);

  protected readonly label = computed(() => {
    const { medication, reason, resident, response } = this.prn();
    // Missing parts are dropped before joining, so a dose without a reason leaves no empty place
    // between commas.
    const dose = [medication && shownName(medication, ''), reason, this.nameOf()(resident)].filter(Boolean).join(', ');
    return `${response ? this.verb() : 'Record'} response: ${dose}`;
  });
}
