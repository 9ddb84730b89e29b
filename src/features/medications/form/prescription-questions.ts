import { inject, Injectable } from '@angular/core';
import { dueTogether } from '../../../core/doses/due-together';
import { medicationDose } from '../../../core/doses/texts';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { restartOf } from '../../../core/time/restart';
import type { MedicationSchedule } from '../../../data/entities/records';
import { withLaterStart } from '../../../ui/forms/late-start';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { type Doubt, doubtsAbout, type Earlier } from './doubts';
import { dueTogetherText } from './medication-form.texts';
import { type ScheduleDraft, scheduleOf } from './medication-schedule.fields';
import type { Prescription } from './prescription';

/**
 * Questions about what a prescription says, before it is saved. The button that is filled goes back to the form, to the field
 * in question.
 */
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

  /** Asks about all that may not be meant. Resolves to the field that the user wants to check, or to `undefined`. */
  async fieldToCheck(record: Prescription, earlier: Earlier, others: readonly Doubt[] = []) {
    for (const doubt of [...others, ...doubtsAbout(record, earlier)])
      if (!(await this.isMeant(doubt))) return doubt.field;
    return undefined;
  }

  /** The same for doses that are due together. Many enter the end of a schedule last, or a colleague has added one. */
  async scheduleToCheck(record: Prescription) {
    const schedules = record.schedules.map((draft) => scheduleOf(draft) as MedicationSchedule);
    const found = dueTogether(schedules, this.ft.createDate());
    if (!found) return undefined;
    const doses = found.schedules.map((schedule) => medicationDose(schedule, record));
    const message = dueTogetherText(doses, formatDateTime(this.ft.createDateTime(found.at), 'DAY_LONG_DATE_TIME'));
    const field = ['schedules', schedules.indexOf(found.schedules.at(-1)!), 'times'];
    const texts = { title: 'Two Doses at the Same Time', goOn: 'Give Both', goBack: 'Change Schedules' };
    return (await this.isMeant({ ...texts, message, field, about: schedules })) ? undefined : field;
  }

  private async isMeant({ title, message, goOn, goBack, about }: Doubt) {
    const content = JSON.stringify([title, about]);
    if (!this.checked.has(content) && !(await this.overlay.mayGoOn(message, { title, goOn, goBack }))) return false;
    this.checked.add(content);
    return true;
  }
}
