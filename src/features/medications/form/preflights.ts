/*
 * Sends a change to the server as a trial and turns the `editType` of the answer into a go-ahead,
 * a question or an error message. The two public methods differ in the action, the message for
 * failures and the table of questions; `preflight` makes the request, and `ask` shows the dialog.
 * The result is a boolean, and `true` means that the caller may go on to save, which isn't done
 * here.
 */
import { inject, Injectable } from '@angular/core';
import { settings } from '../../../core/settings';
import { stateConfigOf, stateLabel } from '../../../core/states/state-configs';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { Medication, MedicationSchedule } from '../../../data/entities/records';
import { classOf, ServiceClient } from '../../../data/server/service';
import { CurrentFacility } from '../../../store/session/current-facility';
import { html } from '../../../ui/components/html';
import { AlertOptions } from '../../../ui/overlay/options';
import { OverlayService } from '../../../ui/overlay/overlay.service';

/**
 * Absent schedules mean something else than an empty list: `replaced` then takes the change for a
 * hold or a discontinuation.
 */
export type MedicationChanges = Partial<Omit<Medication, 'id'>> & {
  id: string;
  /** All schedules after the change. */
  schedules?: readonly Partial<MedicationSchedule>[];
};

/**
 * The confirmation for a change, with a keyword if it can't be undone. Without a question, the change affects no
 * records.
 */
interface Question {
  /**
   * Inserted as markup, just as they are. Values from elsewhere have to go through `html` first,
   * as in `SUPPORT`.
   */
  paragraphs: string[];
  keyword?: string;
  options?: AlertOptions;
}
/**
 * A key with `undefined` is a known answer that needs no question, while a missing key is an
 * unknown answer and stops the change. `CLEAN: undefined` must therefore stay in both tables.
 */
type Questions = Record<string, Question | undefined>;

const { name, phone, email } = settings.support;
const SUPPORT =
  html`If you have questions or concerns, please contact <b>${name}</b> by voice or text at ` +
  html`<a class="text-link" href="tel:${phone}">${phone}</a> or by email at
    <a class="text-link" href="mailto:${email}">${email}</a>`;

/**
 * Asks the server how a change would affect recorded doses, without saving it, and lets the user confirm. Resolves to
 * `false` if the user declines or the check fails.
 */
@Injectable({ providedIn: 'root' })
export class MedicationPreflights {
  private readonly client = inject(ServiceClient);
  private readonly facility = inject(CurrentFacility);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);

  /** Before a mistake is corrected in place. */
  preflightMedicationEdit(changes: MedicationChanges, $was?: object) {
    const mar = this.marName();
    return this.preflight('editMedication', { changes, $was }, 'An error occurred while editing the medication', {
      CLEAN: undefined,
      DOSE_CHANGE: {
        paragraphs: [
          `You have modified the dose on one or more schedules; however, this medication already has ${mar} entries.`,
          'Doses that were given stay as they were recorded. Doses that are still due get the corrected dose.',
          SUPPORT,
          'Do you want to continue?',
        ],
      },
      DELETE_SCHEDULES: {
        keyword: 'DELETE',
        paragraphs: [
          'You have removed one or more schedules from this medication.',
          'This will remove all tasks associated with those schedules, including all records of them being marked given or omitted',
          SUPPORT,
        ],
      },
      REBUILD_ALL: {
        keyword: 'RESET ALL',
        options: { primaryButtonText: 'Reset' },
        paragraphs: [
          `Some doses on the ${mar} don't fit the corrected schedules. Their records will be deleted, and the corrected doses are due again, even if the resident has taken them. All other records stay.`,
          'If the prescription itself has changed, tap "No", and choose "Prescription Changed".',
          SUPPORT,
        ],
      },
    });
  }

  /** Before a prescription is changed, put on hold or discontinued. */
  preflightMedicationUpdate(changes: MedicationChanges, $was?: object) {
    // The paragraphs are built before the server answers, even if they turn out not to be needed.
    // So `replaced` has to cope with a change that has no start at all.
    return this.preflight(
      'updateMedication',
      { changes, $was },
      'An error occurred while attempting to update the medication.',
      {
        CLEAN: undefined,
        DELETE_MAR_ENTRIES: { keyword: 'CONFIRM', paragraphs: this.replaced(changes) },
      },
    );
  }

  /** The server keeps recorded doses. Only open tasks are affected. */
  private replaced({ schedules, heldAt, discontinuedAt }: MedicationChanges) {
    // Schedules without a start are skipped. An empty list of schedules leaves no start and a
    // change without any moment leaves an empty one; both lead to the general wording below.
    const starts = schedules?.flatMap(({ dtstart }) => dtstart ?? []) ?? [heldAt ?? discontinuedAt ?? ''];
    // Compared as moments, because texts with different offsets would sort wrongly:
    // 2024-03-09T01:00+02:00 is earlier than 2024-03-09T00:00Z. The sort only touches the list
    // made above, not the caller's schedules.
    const start = starts.sort((a, b) => Date.parse(a) - Date.parse(b))[0];
    const since = start ? this.ft.convertDateTime(start).toFormat("DDD 'at' h:mm a") : 'the start of this change';
    // Schedules take precedence over `heldAt`, as they do for the start, so that the date and the
    // wording describe the same change.
    const open = schedules ? 'are replaced by those of the new schedules' : heldAt ? 'are put on hold' : 'are removed';
    return [
      `There are completed medication tasks for this medication since ${since}, when this change begins.`,
      `They stay on the ${this.marName()} as they were recorded. Tasks since then that are still open ${open}.`,
      SUPPORT,
    ];
  }

  private marName() {
    return stateLabel(stateConfigOf(this.facility.record()?.state), 'mar', 'abbreviation');
  }

  private async preflight(
    action: string,
    { changes, $was }: { changes: MedicationChanges; $was?: object },
    message: string,
    questions: Questions,
  ) {
    // Closed by `finally` as soon as the request settles, so the indicator is gone before a
    // question or an error appears.
    const end = this.overlay.busy('Checking recorded doses...');
    try {
      const query = { $actions: [{ [action]: { preflight: true } }], ...($was && { $was }) };
      const answer = await this.client.service('medications').patch(changes.id, changes, { query }).finally(end);
      const { editType } = answer as { editType: string };
      // Looks for the key and not for the value, since `undefined` is a valid entry. Inherited
      // names such as "toString" don't count either. `DOSE_CHANGE` in answer to an update throws
      // here, and the `catch` below turns that into `false`.
      if (!Object.hasOwn(questions, editType)) throw new Error(`Invalid edit type: ${editType}`);
      // With `await`, an error from the dialog is also caught below and stops the change. Without
      // it, the error would go on to the caller.
      return await this.ask(questions[editType]);
    } catch (error) {
      // some errors explain themselves: a conflict says who has changed it
      const told = ['conflict', 'no-connection'].includes(classOf(error) ?? '');
      const text = classOf(error) === 'timeout' ? 'The server did not respond in time. Nothing was changed.' : message;
      await this.overlay.showErrorMessage(error, told ? {} : { message: text });
      return false;
    }
  }

  private async ask(question?: Question) {
    if (!question) return true;
    const { keyword, options, paragraphs } = question;
    const text = paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('');
    // The options come after the title and could replace it. Those of `REBUILD_ALL` only rename
    // the button, so its title remains "Warning".
    return keyword
      ? this.overlay.confirmKeyword(text, keyword, { title: 'Warning', ...options })
      : this.overlay.confirm(text, options);
  }
}
