/*
 * Asks, for each changed schedule, from which date the change applies and what happens to open
 * tasks before it. On init the schedules passed in become the initial values of a form with one
 * row per schedule, and the form modal takes over from there.
 */
import { Component, input, OnInit } from '@angular/core';
import { counted } from '../../../core/helpers/plural';
import { VrmContactSupport } from '../../../ui/components/contact-support';
import { choice, facilityDate, fields, hidden, note, readOnly, rows, slot } from '../../../ui/forms/fields';
import { VrmFormTemplate } from '../../../ui/forms/form-field';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';

/**
 * One row of the form. The id is carried in a hidden field, so that each decision can be matched
 * to its schedule.
 */
export interface ScheduleChangeDecision {
  id: string;
  /** Tells several schedules apart. */
  summary: string;
  startDate: string;
  /** What becomes of the open tasks before that date. */
  intent: 'delete' | 'keep';
}
interface Decisions {
  decisions: ScheduleChangeDecision[];
}

/** Asks from when on changed schedules apply. */
@Component({
  selector: 'vrm-schedule-change-confirmation',
  imports: [VrmContactSupport, VrmFormModal, VrmFormTemplate],
  template: `
    <vrm-form-modal [form]="form" [initialValues]="initialValues">
      <ng-template vrmFormTemplate="support"
        ><p class="soft"><vrm-contact-support /></p
      ></ng-template>
    </vrm-form-modal>
  `,
})
export default class VrmScheduleChangeConfirmationComponent implements OnInit {
  /**
   * The intent is left out because it is the user's to decide. The start date that comes in is a
   * suggestion that can be changed in the form.
   */
  readonly schedules = input.required<readonly Omit<ScheduleChangeDecision, 'intent'>[]>();
  protected initialValues!: Decisions;
  /**
   * Takes its type from formOf, so the two can't drift apart.
   */
  protected form!: ReturnType<typeof this.formOf>;

  /**
   * Required inputs can't be read while the class is being constructed, so the values and the form
   * are made here. Both are made once: schedules passed in later don't change them.
   */
  ngOnInit() {
    // Keeping the tasks is preselected, so that deleting them takes a deliberate choice.
    this.initialValues = { decisions: this.schedules().map((schedule) => ({ ...schedule, intent: 'keep' })) };
    this.form = this.formOf(this.schedules().length);
  }

  /**
   * The count goes into the wording alone: one schedule "needs" additional information, two "need"
   * it. The rows come from the initial values, and fixedRows ties them to the schedules that were
   * passed in.
   */
  private formOf(count: number) {
    return recordForm<Decisions>({
      title: 'Schedule Changes',
      submit: 'Submit',
      fields: fields<Decisions>(
        note(
          `The ${counted(count, 'schedule')} you are modifying ${count === 1 ? 'needs' : 'need'} additional information.`,
        ),
        {
          decisions: rows(
            'Schedule',
            fields<ScheduleChangeDecision>(
              {
                id: hidden(),
                summary: readOnly('Schedule'),
                startDate: facilityDate('Start Date', { required: true }),
              },
              note(
                'What do you want to do with open tasks associated with this schedule prior to the start date? Completed ' +
                  'and omitted tasks are kept with their logs.',
              ),
              {
                intent: choice(
                  '',
                  [
                    { id: 'delete', name: 'Delete them' },
                    { id: 'keep', name: 'Keep them' },
                  ] as const,
                  { required: true },
                ),
              },
            ),
            { fixedRows: true },
          ),
        },
        slot('support'),
      ),
    });
  }
}
