import { countsFor, givenOf, plannedDoses } from '../../../src/core/doses/replaced.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { schedulesOf, versionAt } from '../../../src/core/doses/versions-in-force.ts';
import { counted } from '../../../src/core/helpers/plural.ts';
import { isTooClose, isTooSoon } from '../../../src/core/time/too-soon.ts';
import { plannedAhead } from '../../../src/core/time/planned-ahead.ts';
import type { Medication, MedicationTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { sentence, timeOf } from '../../records/outdated.ts';
import { mayView } from '../../session/rights.ts';
import { versionsOf } from './in-force.ts';

/** Asks before a prescription is saved. However many reasons there are, the question ends once. */
export const askBeforeSaving = (call: Call, reason: string) => askFirst(call, reason, 'Save the prescription now?');

/** Some doses are due only every few months. */
const far = { days: 200 };

/** The dose that was given last, and when the next one is due. */
function lastAndNext(call: Call, medicationBatchId: string) {
  const latest = { $sort: { scheduledFor: -1 }, $limit: 1 } as const;
  const [last] = call.list('medicationTasks', { medicationBatchId, currentState: 'pass', ...latest });
  if (!last) return undefined;
  const today = call.now().startOf('day');
  const after = last.scheduledFor > today.toUTC().toISO()! ? { $gt: last.scheduledFor } : { $gte: today.toISO()! };
  const open = { medicationBatchId, currentState: 'created', scheduledFor: after } as const;
  const [soon] = call.list('medicationTasks', { ...open, $sort: { scheduledFor: 1 }, $limit: 1 });
  const planned = today.plus(plannedAhead).endOf('day');
  const later = soon ? [soon] : plannedDoses(versionsOf(call, medicationBatchId), planned, planned.plus(far));
  const [next] = later.map(({ scheduledFor }) => scheduledFor).sort();
  return next ? { last, next } : undefined;
}

/** The doses that were given for today or ahead, and for which time each of them counts. */
function countedTimes(call: Call, medicationBatchId: string) {
  const versions = versionsOf(call, medicationBatchId);
  const today = call.now().startOf('day');
  const of = { medicationBatchId, scheduledFor: { $gte: today.toISO()! } };
  const tasks = call.list('medicationTasks', { ...of, currentState: 'pass' });
  const given = givenOf(versions, [...tasks, ...call.list('dosesElsewhere', of)]);
  const timeFor = countsFor(given, versions, today.zoneName!);
  return tasks.map((task) => {
    const version = versions.find(({ id }) => id === task.medicationId)!;
    return { task, at: timeFor({ scheduledFor: task.scheduledFor, version }) };
  });
}

/**
 * Begins before a prescription changes. The returned function asks about doses that this leaves out or brings too early, once
 * they are planned anew.
 */
export function watchDoses(caller: Call, { batchId }: Medication) {
  if (caller.session.isServer) return () => undefined;
  const call = caller.asServer();
  const [counted, due] = [countedTimes(call, batchId), lastAndNext(call, batchId)];
  const known = new Map(counted.map(({ task, at }) => [task.id, at]));
  const isTold = mayView(caller.session, 'medicationMars');
  /** Who gave a dose, and when. Imported ones may not say it. */
  function givingOf({ id, scheduledFor }: MedicationTask) {
    const [entry] = call.list('medicationMars', { medicationTaskId: id, state: 'pass' });
    return { by: entry?.performedBy ?? null, at: entry?.performedAt ?? scheduledFor };
  }

  function askAboutLeftOut(name: string) {
    const versions = versionsOf(call, batchId);
    for (const { task, at } of countedTimes(call, batchId)) {
      const giving = givingOf(task);
      const isAhead = !!at && Date.parse(at) > Date.now() && at !== known.get(task.id);
      if (!isAhead || !call.inZone(giving.at).hasSame(call.now(), 'day')) continue;
      // an hour after a dose, nobody expects another one
      const version = versionAt(versions, at);
      const schedules = version ? schedulesOf(version) : [];
      if (isTooClose(Date.parse(giving.at), Date.parse(at), schedules, call.now().zoneName!)) continue;
      const given = isTold ? sentence(call, giving.by, `gave ${name}`, giving.at) : 'A dose was given today.';
      const other = call.count('medicationTasks', {
        medicationBatchId: batchId,
        currentState: 'created',
        scheduledFor: at,
      });
      const left = other ? 'only the other dose' : 'none';
      askBeforeSaving(caller, `${given} That counts for ${timeOf(call, at)}, so ${left} is due then.`);
    }
  }

  function askAboutTooSoon(name: string) {
    const { last, next } = lastAndNext(call, batchId) ?? {};
    if (!last || !next || next === due?.next) return;
    const version = versionAt(versionsOf(call, batchId), next);
    if (!version) return;
    const [schedules, zone] = [schedulesOf(version), call.now().zoneName!];
    const giving = givingOf(last);
    const isSoon = isTooSoon(last.scheduledFor, next, schedules, zone);
    if (isSoon && !call.inZone(giving.at).hasSame(call.inZone(next), 'day')) {
      const dayOf = (time: string) => call.inZone(time).toFormat('EEEE, MMMM d');
      const given = isTold
        ? sentence(call, giving.by, `gave ${name} on ${dayOf(giving.at)}`, null)
        : `A dose was given on ${dayOf(giving.at)}.`;
      return askBeforeSaving(caller, `${given} It would be due again on ${dayOf(next)}.`);
    }
    // given late, and due earlier than before: days don't tell how close they are
    const isEarlier = !due || next < due.next;
    const isClose = () => isTooClose(Date.parse(giving.at), Math.max(Date.parse(next), Date.now()), schedules, zone);
    if (!isSoon && !(isEarlier && isClose())) return;
    const given = isTold
      ? sentence(call, giving.by, `gave ${name}`, giving.at)
      : `A dose was given at ${timeOf(call, giving.at)}.`;
    askBeforeSaving(caller, `${given} It would be due again at ${timeOf(call, next)}.`);
  }

  return (changed: Medication) =>
    caller.atEnd(`questions about ${batchId}`, () => {
      const name = medicationName(changed);
      askAboutLeftOut(name);
      askAboutTooSoon(name);
    });
}

/**
 * Begins before a correction. The returned function asks about what a mistyped day does: doses of past days that nobody can
 * have given, or none for weeks.
 */
export function watchPlan(caller: Call, { id, batchId: medicationBatchId }: Medication) {
  const call = caller.asServer();
  const [today, now] = [call.now().startOf('day').toISO()!, call.now().toISO()!];
  const countOpen = (scheduledFor: { $lt: string } | { $gte: string }) =>
    call.count('medicationTasks', { medicationBatchId, currentState: 'created', scheduledFor });
  const countBoth = () => [countOpen({ $lt: today }), countOpen({ $gte: now })] as const;
  const [past, ahead] = countBoth();
  return () =>
    caller.atEnd(`plan of ${medicationBatchId}`, () => {
      const [pastNow, aheadNow] = countBoth();
      const missed = `${counted(pastNow - past, 'dose')} of past days would count as missed.`;
      const advice = 'If the prescription has changed, go back, and choose "Prescription Changed".';
      if (pastNow > past) askBeforeSaving(caller, `${missed} ${advice}`);
      const { isPrn, schedules } = versionsOf(call, medicationBatchId).find((one) => one.id === id)!;
      // without schedules, its user knows
      if (ahead && !aheadNow && !isPrn && schedules.length)
        askBeforeSaving(caller, `No dose would be due in the next ${plannedAhead.days} days.`);
    });
}
