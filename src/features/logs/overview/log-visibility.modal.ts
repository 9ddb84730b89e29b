/*
 * Shows a switch for each type in `logDetails`. A type is on for a resident if a record links the
 * two: switching it on creates that record, and switching it off removes it. The loader requests
 * the resident's records, and `links` maps each type to the id of its record, so a switch without
 * an id stands for a type that is off.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { LogsPageActions, ResidentLogTypesSelectors } from '../../../store/logs/logs-page';
import { loader } from '../../../data/loading/loader';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmLinkSwitch } from '../../../ui/controls/link-switch';
import { VrmModalFrame } from '../../../ui/overlay/modal-frame';
import { VerimoModal } from '../../../ui/overlay/verimo-modal';
import { VrmLogIconComponent } from '../public/log-icon';

/**
 * Derived from the action creator, so a change to its payload shows up as a compile error in
 * `turnOff`.
 */
type TurnOff = Parameters<typeof LogsPageActions.turnOffLog>[0];

/** Which types of logs are offered for a resident. Each switch takes effect at once. */
@Component({
  selector: 'vrm-log-visibility-modal',
  imports: [VrmLinkSwitch, VrmLoadState, VrmLogIconComponent, VrmModalFrame],
  template: `
    <vrm-modal-frame title="Manage Log Visibility" [residentId]="residentId()" (closeClicked)="shown.close()">
      <vrm-load-state [hasRecords]="links().size > 0" [loader]="loader" />
      @if (loader.state() === 'ready' || links().size) {
        <ul>
          @for (type of types; track type.id) {
            <li>
              <vrm-link-switch
                [create]="turnOn"
                [link]="links().get(type.id)"
                [record]="{ residentLogType: { residentId: residentId(), logTypeId: type.id } }"
                [remove]="type.turnOff"
              >
                <span class="pictured"><vrm-log-icon [logId]="type.id" />{{ type.label }}</span>
              </vrm-link-switch>
            </li>
          }
        </ul>
      }
      <button frame-action type="button" class="button button-main" (click)="shown.close()">Finish</button>
    </vrm-modal-frame>
  `,
  styles: `
    li {
      padding: var(--vrm-1) 0;
    }
    li + li {
      border-top: 1px solid var(--vrm-edge);
    }
  `,
})
export default class VrmLogVisibilityModal {
  readonly residentId = input.required<string>();

  /**
   * Grouped by resident. `links` uses an empty list for a resident without an entry, and turns a
   * record with id r1 for type t1 into the pair t1 and r1.
   */
  private readonly all = inject(Store).selectSignal(ResidentLogTypesSelectors.selectResidentLogTypesByResident);
  /**
   * Both the close event of the frame and the Finish button end in its `close`. There is nothing
   * to save at that point.
   */
  protected readonly shown = inject(VerimoModal);
  protected readonly turnOn = LogsPageActions.turnOnLog;
  /**
   * The switches wait for this loader unless some links are known already. Shown earlier, they
   * would have no ids and make each type look switched off.
   */
  protected readonly loader = loader('log types', () =>
    LogsPageActions.getResidentLogTypes({ params: { query: { residentId: this.residentId() } } }),
  );

  /** The ids of the records that turn types on, by type. */
  protected readonly links = computed(
    () => new Map((this.all()[this.residentId()] ?? []).map(({ id, logTypeId }) => [logTypeId, id])),
  );
  /**
   * Built once, as the details do not depend on the resident. The order of the switches is that of
   * the keys in `logDetails`.
   */
  protected readonly types = (Object.keys(logDetails) as LogTypeId[]).map((id) => ({
    id,
    label: logDetails[id].baseDisplayLabel,
    // The switch supplies `id` and `params`, and this function adds the resident and the type. The
    // resident is read when the function is called, since the required input has no value while
    // this list is built.
    turnOff: (event: Pick<TurnOff, 'id' | 'params'>) =>
      LogsPageActions.turnOffLog({ ...event, residentId: this.residentId(), logTypeId: id }),
  }));
}
