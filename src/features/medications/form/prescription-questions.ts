import { inject, Injectable } from '@angular/core';
import { dueTogether } from '../../../core/doses/due-together';
import { medicationDose } from '../../../core/doses/texts';
import { isSame } from '../../../core/helpers/merged';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { restartOf } from '../../../core/time/restart';
import type { MedicationSchedule } from '../../../data/entities/records';
import { withLaterStart } from '../../../ui/forms/late-start';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { dueTogetherText, instructionsStay } from './medication-form.texts';
import { type ScheduleDraft, scheduleOf } from './medication-schedule.fields';
import type { Prescription } from './prescription';

type Dosed = Pick<Prescription, 'isPrn' | 'dose' | 'doseMeasurementId' | 'instructions'> & {
  schedules: readonly Pick<ScheduleDraft, 'dose' | 'doseMeasurementId'>[];
};

/** Every dose that a prescription names, with its unit. */
const dosesOf = ({ isPrn, schedules, ...own }: Dosed) =>
  [...schedules, ...(isPrn ? [own] : [])].map(({ dose, doseMeasurementId }) => ({ dose, doseMeasurementId }));

/** Questions about what a prescription says, before it is saved. The button that is filled goes back to the form. */
@Injectable()
export class PrescriptionQuestions {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  /** What the user has confirmed, so that the next attempt to save doesn't ask again. */
  private readonly checked = new Set<string>();

  /**
   * The schedules as they are to begin: with the next dose, or as entered. `undefined` if the user wants to go back. Those in
   * `corrected` that have begun keep their start.
   */
  async startsOf(schedules: readonly ScheduleDraft[], corrected: readonly MedicationSchedule[]) {
    const now = this.ft.createDateTime();
    const hasBegun = (draft: ScheduleDraft) =>
      corrected.some((stored) => stored.id === draft.id && restartOf(stored, now) !== undefined);
    const content = JSON.stringify(schedules);
    if (this.checked.has(content)) return schedules;
    const wanted = await withLaterStart(schedules, this.overlay, {
      what: 'dose',
      restartOf: (draft) => (hasBegun(draft) ? undefined : restartOf(scheduleOf(draft), now)),
      say: (next) => formatDateTime(this.ft.convertDateTime(next), 'DATE_MONTH_TIME'),
    });
    if (wanted === schedules) this.checked.add(content);
    return wanted;
  }

  /** Caregivers read the instructions beside the dose: "One tablet" may have been right for the old one only. */
  async mayKeepInstructions(record: Dosed, before: Dosed) {
    const instructions = record.instructions?.trim();
    const [doses, known] = [dosesOf(record), dosesOf(before)];
    const isOther = doses.some((dose) => !known.some((one) => isSame(one, dose)));
    const content = JSON.stringify(doses);
    if (!instructions || instructions !== before.instructions?.trim() || !isOther || this.checked.has(content))
      return true;
    const texts = { primaryButtonText: 'Change Them', secondaryButtonText: 'Keep Them' };
    const title = 'Check the Instructions';
    if ((await this.overlay.ask(instructionsStay(instructions), { title, ...texts })) !== false) return false;
    this.checked.add(content);
    return true;
  }

  /** Many enter the end of a schedule last, and a colleague's may have come into the form without being noticed. */
  async areBothMeant(record: Prescription) {
    const schedules = record.schedules.map((draft) => scheduleOf(draft) as MedicationSchedule);
    const found = dueTogether(schedules, this.ft.createDate());
    if (!found) return true;
    const doses = found.schedules.map((schedule) => medicationDose(schedule, record));
    const when = formatDateTime(this.ft.createDateTime(found.at), 'DAY_LONG_DATE_TIME');
    const texts = { primaryButtonText: 'Change Schedules', secondaryButtonText: 'Give Both' };
    const title = 'Two Doses at the Same Time';
    return (await this.overlay.ask(dueTogetherText(doses, when), { title, ...texts })) === false;
  }
}
