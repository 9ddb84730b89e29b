/*
 * Asks for a number and a unit of time, starting at 2 weeks, and returns them as the answers of
 * the dialog. The number must be whole and from 1 to 365, whichever unit is chosen.
 */
import { Component } from '@angular/core';
import { choice, fields, note, number } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { recordForm } from '../../../ui/forms/record-form';
import type { SigningDuration } from './participant-lists';

/**
 * The keys are the ids given back in the answers, and their order is the order of the options.
 */
const UNITS = { days: 'Day', weeks: 'Week', months: 'Month', years: 'Year' } as const;

/** How long somebody may sign from now on. Closes with the answers. */
@Component({
  selector: 'vrm-signing-duration-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form" />',
})
export class VrmSigningDurationForm {
  /**
   * The unit names are worked out from the number: 1 gives "Day", 2 gives "Days".
   */
  protected readonly form = recordForm<SigningDuration>({
    title: 'Renew Signing Expiration',
    submit: 'Submit',
    fields: fields<SigningDuration>(
      note('How long should this participant be allowed to sign? They will get an email with a new link.'),
      {
        value: number('Number', { required: true, defaultValue: 2, min: 1, max: 365, integer: true }),
        units: choice(
          'Unit',
          ({ value }) =>
            Object.entries(UNITS).map(([id, name]) => ({
              id: id as SigningDuration['units'],
              name: value === 1 ? name : `${name}s`,
            })),
          { required: true, defaultValue: 'weeks' },
        ),
      },
    ),
  });
}
