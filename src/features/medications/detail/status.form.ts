/*
 * Builds the form for one of three status changes of a medication and sends the matching store
 * action. The status picks a row of wording, time field and action; the medication supplies notes
 * and, for corrections, the starting values. While the date is edited, `wholeDay` may replace the
 * time, and `checkOrder` compares the moment with the other end of the hold. Before saving,
 * `goesOn` runs the checks that can stop the change and supplies query parameters; `update` then
 * sends the action. `openedAt` and `complete` live as long as the component, so `wholeDay` can
 * tell a proposed time from a typed one.
 */
import { Component, computed, inject, input } from '@angular/core';
import { shownName } from '../../../core/doses/texts';
import { orderError } from '../../../core/helpers/ordered-fields';
import { LookupId } from '../../../core/lookups/lookups';
import { now } from '../../../core/time/clock';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { formatDateTime } from '../../../core/time/formats';
import { Medication } from '../../../data/entities/records';
import { RequestParams } from '../../../data/requests/requests';
import { MedicationDetailInfoPageActions } from '../../../store/medications/medications';
import { textarea, fields, dateTime, note, section } from '../../../ui/forms/fields';
import { VrmFormModal } from '../../../ui/forms/form-modal';
import { RecordForm, recordForm } from '../../../ui/forms/record-form';
import { MedicationPreflights } from '../form/preflights';
import { AlreadyPrescribed } from '../public/already-prescribed';

type Status = LookupId<'medicationStatuses'>;
/**
 * A change uses one of the three times; `at` in the table below names which.
 */
interface StatusChange {
  changeReason: string | null;
  heldAt: string | null;
  discontinuedAt: string | null;
  activateAt: string | null;
}

const { activateMedication, discontinueMedication, holdMedication } = MedicationDetailInfoPageActions;
/**
 * `at` is the key of the date field and also of the value that its `onChange` returns, so it has
 * to be a key of `StatusChange`.
 */
const STATUS_CHANGES = {
  hold: { title: 'Hold', done: 'held', at: 'heldAt', loading: 'Holding medication...', ask: holdMedication },
  dc: {
    title: 'Discontinue',
    done: 'discontinued',
    at: 'discontinuedAt',
    loading: 'Discontinuing medication...',
    ask: discontinueMedication,
  },
  active: {
    title: 'Activate',
    done: 'activated',
    at: 'activateAt',
    loading: 'Resuming medication...',
    ask: activateMedication,
  },
} as const;

/** Puts a medication on hold, discontinues it or resumes it, with time and reason. */
@Component({
  selector: 'vrm-medication-status-form',
  imports: [VrmFormModal],
  template: '<vrm-form-modal [form]="form()" [record]="record()" />',
})
export default class VrmMedicationStatusFormComponent {
  readonly medication = input.required<Medication>();
  readonly status = input.required<Status>();

  private readonly others = inject(AlreadyPrescribed);
  private readonly preflights = inject(MedicationPreflights);
  private readonly ft = inject(FacilityTimeService);
  /**
   * Taken once, so the default stays the same moment when `form` is computed again, and `wholeDay`
   * can recognize its time.
   */
  private readonly openedAt = this.ft.createDateTime().toUTC().toISO();
  /** The moment before its day is typed: half a date is none. */
  private complete = this.openedAt!;

  /**
   * The form starts empty, because the reason of an earlier change doesn't apply to this one. Only what has begun, or a hold, is
   * corrected.
   */
  protected readonly record = computed(() => {
    const { id, statusId, heldAt, holdReason, discontinuedAt, changeReason } = this.medication();
    // A planned hold is corrected here too, while the medication is still active: what counts is
    // `heldAt`, not the current status.
    if (this.status() === 'hold' && heldAt) return { id, heldAt, changeReason: holdReason ?? changeReason };
    return this.status() === 'dc' && statusId === 'dc' ? { id, discontinuedAt, changeReason } : { id };
  });
  protected readonly form = computed((): RecordForm<StatusChange> => {
    const statusId = this.status();
    const { title, done, at, loading, ask } = STATUS_CHANGES[statusId];
    const { statusId: before, discontinuedAt, holdTill } = this.medication();
    return recordForm<StatusChange>({
      title,
      residentId: this.medication().residentId,
      fields: fields<StatusChange>(
        section(shownName(this.medication())),
        note(`Please specify the date and time this medication should be ${done}`),
        ...(statusId === 'active' && discontinuedAt ? [note(`It still ends on ${this.nameOf(discontinuedAt)}.`)] : []),
        {
          [at]: dateTime<StatusChange>(title, {
            required: true,
            defaultValue: this.openedAt,
            rule: this.checkOrder,
            // This `before` is the record before the edit, not the earlier status above. A
            // discontinuation keeps the time as entered; a hold or a resumption goes through
            // `wholeDay`.
            onChange: (chosen, before) => (statusId === 'dc' ? {} : { [at]: this.wholeDay(chosen[at], before[at]) }),
          }),
        },
        ...(statusId === 'hold'
          ? [
              note(
                holdTill
                  ? `The hold ends on ${this.nameOf(holdTill)}. To change that, go back, then tap "Resume" and enter its day.`
                  : 'To end the hold on a certain day, save, then tap "Resume" and enter that day.',
              ),
            ]
          : []),
        ...(statusId === 'dc' && before === 'dc'
          ? [note('If it was discontinued by mistake, enter a later day, save, then tap "Resume".')]
          : []),
        statusId === 'active'
          ? {}
          : {
              changeReason: textarea(`${title} Reason`, {
                required: true,
                lines: 2,
                hint: `Reason for the ${title.toLowerCase()}`,
              }),
            },
      ),
      submit: 'Submit',
      request: { loading, query: { $actions: [{ updateMedication: true }] } },
      beforeSave: ({ record }) => this.goesOn(statusId, record),
      create: () => {
        throw new Error('Only a medication that exists has a status');
      },
      // a time belongs to its reason
      toStored: (_, { heldAt, discontinuedAt, changeReason }) =>
        statusId === 'hold' ? { heldAt, changeReason } : { discontinuedAt, changeReason },
      // Resuming ignores `changes` and clears the hold and its reason. `discontinuedAt` isn't
      // among the cleared fields, which is why a note above says that the medication still ends.
      update: ({ id, changes, params }) => {
        // the time of resuming is sent in the query
        const resumed = { changeReason: null, heldAt: null, holdTill: null };
        return ask({ id, medication: { statusId, ...(statusId === 'active' ? resumed : changes) }, params });
      },
    });
  });

  /**
   * Whoever only chooses a later day means all its doses. With the time of now, or of a hold that began by mistake, a hold for a
   * procedure would leave the doses of that morning.
   */
  private wholeDay(chosen: string | null, before: string | null) {
    // Once the date is half typed, `before` is null and the last whole moment stays. From Mar 12
    // 15:45 over an empty date to Mar 14, the comparison is still with Mar 12.
    this.complete = before ?? this.complete;
    if (!chosen) return chosen;
    const momentOf = (moment: string) => this.ft.createDateTime(moment);
    const [day, earlier, opened] = [momentOf(chosen), momentOf(this.complete), momentOf(this.openedAt!)];
    // An edit within the same day concerns the time, so it is taken as entered, even if it equals
    // the proposed one.
    if (day.hasSame(earlier, 'day')) return chosen;
    const { heldAt } = this.medication();
    const held = this.status() === 'hold' && heldAt ? momentOf(heldAt) : opened;
    // The time that counts as untouched: a hold from 09:20, opened at 15:45 that day, gives 09:20.
    // A hold planned for later gives the time of opening.
    const proposed = held < opened ? held : opened;
    const endOfToday = opened.endOf('day');
    const [time, known] = [day, proposed].map((moment) => formatDateTime(moment, 'TIME_24'));
    // With 15:45 as the known time, Mar 14 15:45 becomes Mar 14 00:00, while Mar 14 18:00 stays
    // because somebody entered it.
    if (day > endOfToday) return time === known ? day.startOf('day').toUTC().toISO() : chosen;
    // Detects the way back from a later day to today or earlier with the time still at midnight,
    // as the line above left it. The unary plus compares milliseconds, because two separate
    // DateTime objects are not `===`.
    const isBack = earlier > endOfToday && +day === +day.startOf('day');
    // The proposed moment goes first, so a hold that began today gets its own time back. If it
    // began yesterday, choosing yesterday brings back its time and choosing today the time of
    // opening; another day keeps midnight.
    const back = isBack && [proposed, opened].find((moment) => day.hasSame(moment, 'day'));
    return back ? back.toUTC().toISO() : chosen;
  }

  /** The start or the end of a hold. Whoever resumes now also cancels one that is planned. */
  private readonly checkOrder = (chosen: string) => {
    const { heldAt, holdTill } = this.medication();
    if (this.status() === 'hold') return orderError('holdTill', { heldAt: chosen, holdTill }, this.ft.timezone);
    // With a hold planned for Mar 14, resuming on Mar 12 at once would put its end before its
    // start. That is a cancellation, so the order isn't checked. Resuming from Mar 15 is checked,
    // as the end of the hold.
    const isCanceled = !!heldAt && Date.parse(heldAt) > now() && Date.parse(chosen) <= now();
    const isEnd = this.status() === 'active' && !isCanceled;
    return isEnd && orderError('holdTill', { heldAt, holdTill: chosen }, this.ft.timezone);
  };

  private nameOf(moment: string) {
    return formatDateTime(this.ft.createDateTime(moment), 'MED_MONTH_DAY_YEAR_TIME');
  }

  private async goesOn(statusId: Status, { activateAt, heldAt, discontinuedAt }: StatusChange) {
    const { id, batchId, residentId } = this.medication();
    // during the hold, somebody may have prescribed it anew
    if (statusId === 'active')
      return (
        (await this.others.mayPrescribe(residentId, this.medication(), { batchId, from: activateAt })) &&
        ({ query: { $activateAt: activateAt } } satisfies RequestParams)
      );
    const { heldAt: heldBefore, heldBy, discontinuedAt: endedBefore, statusId: before } = this.medication();
    // A first hold has no earlier `heldAt`, so it counts as changed and runs the preflight.
    const isSame = statusId === 'hold' ? heldAt === heldBefore : discontinuedAt === endedBefore;
    const change = { id, ...(statusId === 'hold' ? { heldAt } : { discontinuedAt }) };
    // only the reason was corrected
    if (!isSame && !(await this.preflights.preflightMedicationUpdate(change))) return false;
    if (statusId === 'hold' && heldBefore) return { query: { $was: { heldBy } } } satisfies RequestParams;
    if (before !== 'dc') return true;
    // A later end extends the prescription. Moving it from Mar 12 to Mar 15 asks whether it may be
    // prescribed from Mar 12 on; moving it to Mar 10 skips that question.
    const isLater = Date.parse(discontinuedAt!) > Date.parse(endedBefore!);
    // Either true or a promise; the `await` below takes both.
    const goesOn = !isLater || this.others.mayPrescribe(residentId, this.medication(), { batchId, from: endedBefore });
    return (await goesOn) && ({ query: { $was: { discontinuedAt: endedBefore } } } satisfies RequestParams);
  }
}
