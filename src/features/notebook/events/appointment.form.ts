import { Component, computed, inject, input } from '@angular/core';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { nowText } from '../../../core/time/clock';
import type { Appointment } from '../../../data/entities/records';
import { AppointmentModalActions } from '../../../store/notebook/events';
import { dateTime, fields, select, textarea, time } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import type { RecordForm } from '../../../ui/forms/record-form';
import { endTimeFor, timeOf } from './end-time';
import { residentOptions } from './resident-options';

/** It ends on the day on which it starts, so only the time is asked for. */
type AppointmentForm = Appointment & { endTime: string };

/** A planned event of a resident, such as a visit to a doctor. */
@Component({
  selector: 'vrm-appointment-modal',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="initialValues" [record]="stored()" />',
})
export default class VrmAppointmentModal {
  /** The resident of a new appointment. Without it, the form asks. */
  readonly residentId = input<string>();
  readonly event = input<Appointment>();

  private readonly ft = inject(FacilityTimeService);
  private readonly residents = residentOptions();
  private readonly start = nowText();
  /** Any other end follows the start. While that is typed, it may be in the evening for a moment. */
  private chosenEnd?: string;

  protected readonly initialValues = { startAt: this.start, endTime: endTimeFor(this.start, null, this.ft) };
  protected readonly stored = computed((): AppointmentForm | undefined => {
    const event = this.event();
    if (!event) return undefined;
    const { startAt, endAt } = event;
    return { ...event, endTime: endAt ? timeOf(endAt, this.ft) : endTimeFor(startAt, null, this.ft) };
  });

  protected readonly form = computed((): RecordForm<AppointmentForm, Partial<Appointment>> => {
    const residentId = this.event()?.residentId ?? this.residentId();
    return {
      residentId,
      title: ['New Appointment', 'Edit Appointment'],
      submit: ['Create', 'Update'],
      permissionArea: 'resident.appointments',
      fields: fields<AppointmentForm>(
        residentId
          ? {}
          : {
              residentId: select('Resident', this.residents, {
                noOptionsText: 'No residents',
                required: true,
                detailed: true,
              }),
            },
        {
          title: textarea('Title', { required: true, lines: 1 }),
          description: textarea('Description', { lines: 4, placeholder: 'Add description here...' }),
          startAt: dateTime('Start', {
            required: true,
            onChange: ({ startAt }) => {
              const endAt = this.event()?.endAt;
              const chosen = this.chosenEnd ?? (endAt && timeOf(endAt, this.ft));
              return startAt ? { endTime: endTimeFor(startAt, chosen, this.ft) } : undefined;
            },
          }),
          endTime: time('End Time', {
            required: true,
            earliest: ({ startAt }) => startAt && timeOf(startAt, this.ft),
            onChange: ({ endTime }) => void (this.chosenEnd = endTime),
          }),
        },
      ),
      create: (record, params) => {
        const appointment = { ...(residentId && { residentId }), ...this.withEnd(record, record) };
        return AppointmentModalActions.createAppointment({ appointment, params });
      },
      toStored: (changes, record) => this.withEnd(changes, record),
      update: AppointmentModalActions.updateAppointment,
    };
  });

  /** Adds the end, which is on the day of the start. That may not be among the changes. */
  private withEnd({ endTime, ...changes }: Partial<AppointmentForm>, whole: AppointmentForm): Partial<Appointment> {
    if (!endTime && !changes.startAt) return changes;
    return { ...changes, endAt: this.ft.parseTime(whole.endTime, whole.startAt).toUTC().toISO() };
  }
}
