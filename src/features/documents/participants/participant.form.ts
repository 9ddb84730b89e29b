/*
 * Asks for one participant's role, notification and renewed signing time. The item supplies both
 * the starting answers and the set of fields: somebody who has signed gets no role field, and the
 * renewal fields need an id and no signature. Number and unit show only while renewal is ticked.
 * The answers go back to whoever opened the dialog, and nothing is stored here.
 */
import { Component, computed, input } from '@angular/core';
import { fullName } from '../../../core/helpers/person-names';
import { checkbox, choice, fields, number, select } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import type { Option } from '../../../ui/controls/option';
import type { ConsolidatedItem, ParticipantRole, SigningDuration } from './participant-lists';

export interface ParticipantAnswers extends SigningDuration {
  role: ParticipantRole;
  notify: boolean;
  renews: boolean;
}

const UNITS = { days: 'Day', weeks: 'Week', months: 'Month', years: 'Year' } as const;
/**
 * The names follow the number typed: 1 gives "Week", while 2 or an empty field gives "Weeks". The
 * ids stay the same, so a chosen unit survives the change of name.
 */
const unitsFor = ({ value }: Partial<SigningDuration>) =>
  Object.entries(UNITS).map(([id, name]) => ({
    id: id as SigningDuration['units'],
    name: value === 1 ? name : `${name}s`,
  }));
/**
 * Used as the visibility test for the number and the unit, so both follow the checkbox.
 */
const renews = ({ renews }: ParticipantAnswers) => renews;

/** What somebody does in a document, and whether they are told of it. Closes with the answers. */
@Component({
  selector: 'vrm-participant-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [initialValues]="answers()" />',
})
export default class VrmParticipantForm {
  readonly item = input.required<ConsolidatedItem>();
  readonly roles = input.required<readonly Option<ParticipantRole>[]>();

  protected readonly answers = computed((): Partial<ParticipantAnswers> => {
    const { role, notify, renewSigningToken } = this.item();
    // A renewal chosen earlier comes back when the dialog is reopened: { value: 3, units: 'weeks'
    // } ticks the box and fills both fields. Spreading null adds nothing, so without one the
    // fields start from their defaults of 2 weeks.
    return { role, notify, renews: !!renewSigningToken, ...renewSigningToken };
  });
  protected readonly form = computed(() => {
    const { id, email, hasSigned } = this.item();
    return recordForm<ParticipantAnswers>({
      title: fullName(this.item()),
      subtitle: email,
      submit: 'Change',
      fields: fields<ParticipantAnswers>(
        // a signature holds for the role in which it was given
        hasSigned ? {} : { role: select('Role', this.roles(), { required: true, detailed: true }) },
        { notify: checkbox('Notify by email') },
        // only who is invited already has a link that can expire
        id && !hasSigned
          ? {
              renews: checkbox('Renew signing expiration', {
                hint: 'Gives more time to sign and emails a new link.',
              }),
              value: number('Extend by', {
                required: true,
                defaultValue: 2,
                min: 1,
                max: 365,
                integer: true,
                visibleWhen: renews,
              }),
              units: choice('Unit', unitsFor, { required: true, defaultValue: 'weeks', visibleWhen: renews }),
            }
          : {},
      ),
    });
  });
}
