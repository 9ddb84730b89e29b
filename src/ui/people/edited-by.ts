import { Component, inject, input } from '@angular/core';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { formatDateTime } from '../../core/time/formats';
import type { Id, Moment } from '../../data/entities/records';
import { CurrentFacility } from '../../store/session/current-facility';

interface Edited {
  id?: Id;
  editedBy?: Id | null;
  editedAt?: Moment | null;
}

/** For hints in forms. Call it in an injection context. */
export function editedByText() {
  const ft = inject(FacilityTimeService);
  const { staff } = inject(CurrentFacility);
  return ({ editedBy, editedAt }: Edited = {}) => {
    const editor = editedBy && staff().find(({ id }) => id === editedBy)?.name;
    const when = editedAt && formatDateTime(ft.convertDateTime(editedAt), 'DATE_MONTH_TIME');
    const details = [editor && `by ${editor}`, when].filter(Boolean).join(', ');
    return details && `edited ${details}`;
  };
}

/** "edited by Dana Whitlock, Mar 4 at 8:05 PM", beside the author of a record. Empty if nobody has edited it. */
@Component({
  selector: 'vrm-edited-by',
  template: '{{ text(of()) }}',
  host: { class: 'soft', translate: 'no' },
  styles: `
    :host {
      display: block;
      font: var(--vrm-small);
    }
    :host(:empty) {
      display: none;
    }
  `,
})
export class VrmEditedBy {
  readonly of = input<Edited>();
  protected readonly text = editedByText();
}
