/*
 * Shows a signature as avatar, name and time once an id is given, and the `nobody` text before
 * that. The person is looked up by id in the facility users of the store, so avatar and name
 * follow the store when those users change.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { entitySelectors } from '../../../data/entities/slice';
import { staffName } from '../../../core/helpers/person-names';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';

/** Who did something, and when. */
@Component({
  selector: 'vrm-signature',
  imports: [FacilityDateTimePipe, VrmAvatarComponent],
  template: `
    @if (by(); as id) {
      <vrm-avatar [of]="person()" />
      <span class="row-text">
        <b>{{ name() }}</b>
        <span>{{ at() | facilityDateTime: 'TIMESTAMP' }}</span>
      </span>
    } @else {
      {{ nobody() }}
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--vrm-3);
      align-items: center;
    }
  `,
})
export class VrmSignature {
  readonly by = input<string | null>();
  readonly at = input<string | null>();
  /** Shown until somebody has signed. */
  readonly nobody = input('');

  private readonly people = inject(Store).selectSignal(entitySelectors('facilityUsers').selectEntities);
  protected readonly person = computed(() => this.people()[this.by() ?? '']);
  /**
   * An id that matches no user in the store still gets a name here, so a signature keeps its text
   * when the person is no longer among the users.
   */
  protected readonly name = computed(() => (this.person() ? staffName(this.person()!) : 'Former Employee'));
}
