/*
 * Describes the modal for a medical event as data and leaves the work to `vrm-form-modal`. The
 * template hands over three things: the form description, the starting values and the record to
 * edit, if there is one. Both descriptions are computed from the inputs, so they follow when an
 * input changes. The class keeps no form state of its own.
 */
import { Component, computed, inject, input } from '@angular/core';
import { lookups } from '../../../core/lookups/lookups';
import { nowText } from '../../../core/time/clock';
import type { MedicalEvent } from '../../../data/entities/records';
import { MedicalEventModalActions } from '../../../store/notebook/events';
import { CurrentFacility } from '../../../store/session/current-facility';
import { dateTime, facilityDate, fields, select, textarea } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import type { RecordForm } from '../../../ui/forms/record-form';
import { EVENT_KINDS } from '../public/event-kinds';
import { signedBy } from './signed-by';

/** Something medical that happened to a resident: a hospital stay, an emergency, an accident. */
@Component({
  selector: 'vrm-medical-event-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="initialValues()" [record]="event()" />',
})
export default class VrmMedicalEventModal {
  readonly residentId = input<string>();
  readonly event = input<MedicalEvent>();

  private readonly me = inject(CurrentFacility).me;
  /**
   * `signedBy` calls `inject`, so it has to run while the class is constructed, not inside the
   * computed form below.
   */
  private readonly observer = signedBy('Observed By');
  /**
   * The icon function for this kind reads nothing but `typeId`, so an object with only that is
   * enough despite the cast: `accident` gives `bandage`.
   */
  private readonly types = lookups.medicalEventTypes.map(({ id, name }) => ({
    id,
    name,
    icon: EVENT_KINDS['medical-event'].icon({ typeId: id } as MedicalEvent),
  }));

  protected readonly initialValues = computed((): Partial<MedicalEvent> => ({
    residentId: this.residentId(),
    typeId: 'accident',
    observerId: this.me(),
  }));
  /**
   * The resident of an existing event wins over the input, so `event` alone is enough for an edit.
   */
  protected readonly form = computed((): RecordForm<MedicalEvent> => ({
    residentId: this.event()?.residentId ?? this.residentId(),
    title: ['New Medical Event', 'Edit Medical Event'],
    submit: ['Create', 'Update'],
    permissionArea: 'resident.medical',
    fields: fields<MedicalEvent>({
      typeId: select('Type', this.types, { required: true, detailed: true }),
      name: textarea('Title', { required: true, lines: 1 }),
      occurredAt: dateTime('Occurred', { now: 'opening', required: true, latest: nowText }),
      dateReturned: facilityDate('Date Returned'),
      notes: textarea('Notes', { lines: 4, placeholder: 'Add notes here...' }),
      observerId: this.observer,
    }),
    // Puts the new record under the key `medicalEvent`, which this action takes, next to the
    // request's `params`.
    create: (medicalEvent, params) => MedicalEventModalActions.createMedicalEvent({ medicalEvent, params }),
    update: MedicalEventModalActions.updateMedicalEvent,
  }));
}
