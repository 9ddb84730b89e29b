/*
 * Puts a resident's avatar beside the projected title, with the line from `forWhom` below it. Both
 * are looked up in the store by `residentId`, so they follow a change of the id or of the record.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { ResidentsSelectors } from '../../store/residents/residents';
import { VrmAvatarComponent } from './avatar';
import { forWhom } from './for-whom';

/** Picture, name and room of a resident around the title of a form, so that nobody records for the wrong person. */
@Component({
  selector: 'vrm-for-resident',
  imports: [VrmAvatarComponent],
  template: `
    <vrm-avatar type="resident" [of]="resident()" />
    <div>
      <ng-content />
      <p translate="no">{{ residentName({ residentId: residentId() }) }}</p>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--vrm-3);
    }
    vrm-avatar {
      flex: none;
    }
    div {
      min-width: 0;
    }
    p {
      font: var(--vrm-small);
      white-space: normal;
    }
  `,
})
export class VrmForResident {
  readonly residentId = input.required<string>();
  private readonly residents = inject(Store).selectSignal(ResidentsSelectors.selectEntities);
  /**
   * Undefined while the store has no such resident. The avatar then shows its general icon.
   */
  protected readonly resident = computed(() => this.residents()[this.residentId()]);
  /**
   * Has to be created here, in a field initializer, because `forWhom` injects the store.
   */
  protected readonly residentName = forWhom();
}
