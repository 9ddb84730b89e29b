import { Component, input } from '@angular/core';
import { VrmPlaceholder } from '../components/placeholder';

/** In place of pages about somebody who is not in this facility: their empty lists would say that there is nothing. */
@Component({
  selector: 'vrm-missing-resident',
  imports: [VrmPlaceholder],
  host: { class: 'column' },
  template: `
    <vrm-placeholder
      role="alert"
      icon="account-off"
      [title]="'This ' + who() + ' was deleted or belongs to another facility'"
    />
  `,
  styles: ':host { display: block; }',
})
export class VrmMissingResident {
  readonly who = input<'resident' | 'person'>('resident');
}
