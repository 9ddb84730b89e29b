/*
 * Asks a question when a prescription is corrected but a version planned for later still holds the
 * old value. It compares three states: the version before the correction, the same one read again
 * from the call, and each planned one. So the correction must be stored first, and `before` must
 * be a copy from before it.
 */
import { isSame } from '../../../src/core/helpers/merged.ts';
import type { Medication, MedicationSchedule } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askBeforeSaving } from './dose-questions.ts';
import { prescribedNow, versionsOf } from './in-force.ts';
import { timing } from './plan.ts';

type Version = Medication & { schedules: readonly MedicationSchedule[] };

/**
 * Without `dtstart`: a corrected start of a schedule alone raises no question.
 */
const ofSchedules = ['doseTypeId', 'doseMeasurementId', 'dose', ...timing.filter((name) => name !== 'dtstart')];

/** Whether a planned version has taken over what was corrected now. */
function sharesMistake(planned: Version, before: Version, after: Version, names: readonly string[]) {
  const isShared = (fields: readonly string[], ...all: [planned: object, before: object, after: object]) =>
    fields.some((name) => {
      // If 5 was corrected to 10, a planned 5 shares the mistake and a planned 20 doesn't. A field
      // that the correction left alone never counts.
      const [later, mistaken, right] = all.map((one) => (one as Record<string, unknown>)[name]);
      return !isSame(mistaken, right) && isSame(later, mistaken);
    });
  const fields = names.filter((name) => name !== 'schedules');
  return (
    isShared(fields, planned, before, after) ||
    before.schedules.some((schedule) => {
      // A schedule that the correction removed has no counterpart and is skipped. Planned
      // schedules are matched by their values, not by id, and one match is enough.
      const corrected = after.schedules.find(({ id }) => id === schedule.id);
      return !!corrected && planned.schedules.some((later) => isShared(ofSchedules, later, schedule, corrected));
    })
  );
}

/** After a correction of these fields: a change that is planned for later keeps the same mistake. */
export function askAboutPlanned(call: Call, before: Version, names: readonly string[]) {
  const after = versionsOf(call, before.batchId).find(({ id }) => id === before.id)!;
  const kept = (prescribedNow(call, before.batchId)?.planned ?? []).filter(
    ({ version }) => version.version > before.version && sharesMistake(version, before, after, names),
  );
  const days = kept.map(({ from }) => call.inZone(new Date(from).toISOString()).toFormat('MMM d'));
  if (days.length)
    askBeforeSaving(
      call,
      `The change that is planned from ${days.join(' and ')} is not corrected along with this. If it has the same mistake, ` +
        'correct it, too.',
    );
}
