/*
 * Defines the form of a seizure log and converts between the log and its form values.
 * `toSeizureForm` splits the duration and reduces the symptom records to ids. While the user
 * types, `joined` keeps the hidden duration in step with the two number fields, so that
 * `fromSeizureForm` only has to drop them.
 */
import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { without } from '../../../core/helpers/without';
import type { SeizureLog } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import { SymptomsSelectors } from '../../../store/logs/symptoms';
import { FieldsOf, hidden, LayoutItem, multiSelect, number, section } from '../../../ui/forms/fields';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { openSymptomForm } from '../public/open-symptom-form';

/** The duration is stored as "MM:SS", and asked for in two fields. */
export interface SeizureForm extends SeizureLog {
  minutes: number | null;
  seconds: number | null;
  symptoms: string[];
}

const twoDigits = (value: number) => String(value).padStart(2, '0');
/**
 * 3 and 7 give "03:07", and blank minutes count as 0, giving "00:07". Blank seconds leave no
 * duration, whatever the minutes say.
 */
const joined = ({ minutes, seconds }: SeizureForm) => ({
  duration: seconds === null ? null : `${twoDigits(minutes ?? 0)}:${twoDigits(seconds)}`,
});

/**
 * Needs an injection context, because it injects the overlay and the store.
 */
export function seizureFields(
  _: unknown,
  stored: () => SeizureForm | undefined,
): (FieldsOf<SeizureForm> | LayoutItem<SeizureForm>)[] {
  const overlay = inject(OverlayService);
  const symptoms = inject(Store).selectSignal(SymptomsSelectors.selectSeizureSymptoms);
  // Ids that the stored log has but the list of symptoms lacks. A new log has none.
  const deleted = () => stored()?.symptoms.filter((id) => !symptoms().some((symptom) => symptom.id === id)) ?? [];
  // Deleted symptoms stay among the options, so that an earlier choice still has an entry with a
  // name. It is a function, so symptoms added later are included.
  const options = () => [
    ...symptoms().map(({ id, name }) => ({ id, name })),
    ...deleted().map((id) => ({ id, name: 'Deleted symptom' })),
  ];
  return [
    section('Duration'),
    {
      minutes: number('Minutes', { min: 0, max: 300, integer: true, half: true, onChange: joined }),
      seconds: number('Seconds', { required: true, min: 0, max: 59, integer: true, half: true, onChange: joined }),
      duration: hidden(),
      symptoms: multiSelect('Symptoms', options, {
        // a new facility has none, and its caregivers may not add them: the seizure still has to be recorded, and
        // corrected later without made-up symptoms
        required: () => symptoms().length > 0 && stored()?.symptoms.length !== 0,
        noOptionsText: 'No seizure symptoms yet. Describe what you saw in the notes.',
        hint: ({ symptoms: { length } }) => `${length} selected`,
        // the new symptom then appears among the options
        addOption: {
          label: 'Seizure Symptom',
          permission: 'facility.lists.create',
          open: async () => void (await openSymptomForm(overlay)),
        },
      }),
    },
  ];
}

/**
 * "03:07" becomes 3 and 7. Without a duration both stay null, so the fields start blank and not at
 * 0.
 */
export function toSeizureForm({ symptoms = [], ...log }: LogVM<'seizure'>): SeizureForm {
  const [minutes = null, seconds = null] = log.duration?.split(':').map(Number) ?? [];
  return { ...log, minutes, seconds, symptoms: symptoms.map(({ symptomId }) => symptomId) };
}
export const fromSeizureForm = (values: Partial<SeizureForm>) => without(values, 'minutes', 'seconds');
