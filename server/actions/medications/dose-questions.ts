/*
 * Finds out what saving a prescription does to its doses, and turns surprising effects into
 * questions for the user. The two watchers work in two steps: they read the tasks when called, and
 * return a function that registers a second reading with atEnd and compares both. So a watcher has
 * to be called before anything is changed, or both readings would be alike and most questions
 * would never come up. Tasks are read as the server, while questions go to the original caller.
 */
import { countsFor, givenOf, pairs, plannedDoses } from '../../../src/core/doses/replaced.ts';
import { medicationName } from '../../../src/core/doses/texts.ts';
import { schedulesOf, versionAt } from '../../../src/core/doses/versions-in-force.ts';
import { counted } from '../../../src/core/helpers/plural.ts';
import { isTooClose, isTooSoon } from '../../../src/core/time/too-soon.ts';
import { restartOf } from '../../../src/core/time/restart.ts';
import { plannedAhead } from '../../../src/core/time/planned-ahead.ts';
import type { Medication, MedicationTask } from '../../../src/data/entities/records.ts';
import type { Call } from '../../records/call.ts';
import { askFirst } from '../../records/confirmations.ts';
import { sentence, timeOf } from '../../records/outdated.ts';
import { mayView } from '../../session/rights.ts';
import { versionsOf } from './in-force.ts';

/** Asks before a prescription is saved. However many reasons there are, the question ends once. */
export const askBeforeSaving = (call: Call, reason: string) => askFirst(call, reason, 'Save the prescription now?');

const dayOf = (call: Call, time: string) => call.inZone(time).toFormat('EEEE, MMMM d');

/** Some doses are due only every few months. */
const far = { days: 200 };

/** The next dose beyond those that are planned already. */
function nextLater(call: Call, medicationBatchId: string) {
  // Tasks cover the days up to here, so the search for later doses begins where they end. The
  // result is undefined if nothing is due within the 200 days after that.
  const planned = call.now().startOf('day').plus(plannedAhead).endOf('day');
  const later = plannedDoses(versionsOf(call, medicationBatchId), planned, planned.plus(far));
  return later.map(({ scheduledFor }) => scheduledFor).sort()[0];
}

/** The dose that was given last, and when the next one is due. */
function lastAndNext(call: Call, medicationBatchId: string) {
  const latest = { $sort: { scheduledFor: -1 }, $limit: 1 } as const;
  // The last one by its planned time, not by when it was given.
  const [last] = call.list('medicationTasks', { medicationBatchId, currentState: 'pass', ...latest });
  if (!last) return undefined;
  const today = call.now().startOf('day');
  // Open doses from before the last one, or from before today, don't count as next. If the one for
  // 20:00 today was given, an open one for 08:00 is skipped. The times are compared as text, so
  // the start of the day has to be in UTC, too.
  const after = last.scheduledFor > today.toUTC().toISO()! ? { $gt: last.scheduledFor } : { $gte: today.toISO()! };
  const open = { medicationBatchId, currentState: 'created', scheduledFor: after } as const;
  const [soon] = call.list('medicationTasks', { ...open, $sort: { scheduledFor: 1 }, $limit: 1 });
  const next = soon?.scheduledFor ?? nextLater(call, medicationBatchId);
  return next ? { last, next } : undefined;
}

/** The doses that were given for today or ahead, and for which time each of them counts. */
function countedTimes(call: Call, medicationBatchId: string) {
  const versions = versionsOf(call, medicationBatchId);
  const today = call.now().startOf('day');
  const of = { medicationBatchId, scheduledFor: { $gte: today.toISO()! } };
  const tasks = call.list('medicationTasks', { ...of, currentState: 'pass' });
  // Doses given elsewhere take part in the matching, as they can use up a planned time, but only
  // tasks from here are returned.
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
  // Both are the state before the change. The questions below read the same again and compare.
  const [counted, due] = [countedTimes(call, batchId), lastAndNext(call, batchId)];
  const known = new Map(counted.map(({ task, at }) => [task.id, at]));
  const isTold = mayView(caller.session, 'medicationMars');
  /** Who gave a dose, and when. Imported ones may not say it. */
  function givingOf({ id, scheduledFor }: MedicationTask) {
    const [entry] = call.list('medicationMars', { medicationTaskId: id, state: 'pass' });
    return { by: entry?.performedBy ?? null, at: entry?.performedAt ?? scheduledFor };
  }

  // Looked up now, because askAboutDeleted needs the giver and time of tasks that no longer exist
  // by then.
  const given = counted.map(({ task }) => ({ task, giving: givingOf(task) }));
  const openOnDayOf = ({ scheduledFor }: MedicationTask) => {
    const day = call.inZone(scheduledFor);
    const ofDay = { $gte: day.startOf('day').toUTC().toISO()!, $lte: day.endOf('day').toUTC().toISO()! };
    const open = { medicationBatchId: batchId, currentState: 'created', scheduledFor: ofDay } as const;
    return call.list('medicationTasks', open).map((task) => task.scheduledFor);
  };
  // Times that were open already are no consequence of the change, and must not be taken for a
  // dose that replaces a deleted one.
  const wasOpen = new Set(counted.flatMap(({ task }) => openOnDayOf(task)));

  /** Whoever removes a schedule and enters it anew also deletes what was given today. */
  function askAboutDeleted(name: string) {
    for (const { task, giving } of given) {
      if (call.count('medicationTasks', { id: task.id })) continue;
      const added = openOnDayOf(task).filter((time) => !wasOpen.has(time));
      // Only a deleted dose that is matched with a newly opened time is asked about. If 08:00 was
      // given and deleted, and 09:00 is new that day, the question names 09:00. Without a match,
      // nothing would be given twice.
      const again = pairs([task.scheduledFor], added).get(task.scheduledFor);
      if (!again) continue;
      const gave = isTold ? sentence(call, giving.by, `gave ${name}`, giving.at) : 'A dose was given today.';
      askBeforeSaving(
        caller,
        `${gave} Its record would be deleted, and it would be due again at ${timeOf(call, again)}.`,
      );
    }
  }

  function askAboutLeftOut(name: string) {
    const versions = versionsOf(call, batchId);
    for (const { task, at } of countedTimes(call, batchId)) {
      const giving = givingOf(task);
      const isAhead = !!at && Date.parse(at) > Date.now() && at !== known.get(task.id);
      // Asks only if the change made today's dose count for a time still to come. If it counted
      // for that same time before, the user isn't asked again.
      if (!isAhead || !call.inZone(giving.at).hasSame(call.now(), 'day')) continue;
      // an hour after a dose, nobody expects another one
      const version = versionAt(versions, at);
      const schedules = version ? schedulesOf(version) : [];
      if (isTooClose(Date.parse(giving.at), Date.parse(at), schedules, call.now().zoneName!)) continue;
      const given = isTold ? sentence(call, giving.by, `gave ${name}`, giving.at) : 'A dose was given today.';
      // Another schedule may have its own open dose at the same time, which stays due. The
      // question has to say so, or it would sound as if nothing were left to give.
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
    // If the next dose is the same as before the change, this change didn't bring it closer.
    if (!last || !next || next === due?.next) return;
    const version = versionAt(versionsOf(call, batchId), next);
    if (!version) return;
    const [schedules, zone] = [schedulesOf(version), call.now().zoneName!];
    const giving = givingOf(last);
    const isSoon = isTooSoon(last.scheduledFor, next, schedules, zone);
    // On different days, the dates say enough. Within one day, the code goes on to the question
    // with times at the end.
    if (isSoon && !call.inZone(giving.at).hasSame(call.inZone(next), 'day')) {
      const given = isTold
        ? sentence(call, giving.by, `gave ${name} on ${dayOf(call, giving.at)}`, null)
        : `A dose was given on ${dayOf(call, giving.at)}.`;
      return askBeforeSaving(caller, `${given} It would be due again on ${dayOf(call, next)}.`);
    }
    // given late, and due earlier than before: days don't tell how close they are
    const isEarlier = !due || next < due.next;
    // An overdue dose can't be given before now, so the distance is measured from the giving to
    // now at the earliest. With one given at 10:00, the next planned for 09:00 and now 10:30, that
    // is half an hour, not minus one hour.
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
      askAboutDeleted(name);
      askAboutLeftOut(name);
      askAboutTooSoon(name);
    });
}

/**
 * Begins before a correction. The returned function asks about what a mistyped day or time does: doses that nobody can have given,
 * one of today that comes after a later one, or none for weeks.
 */
export function watchPlan(caller: Call, { id, batchId: medicationBatchId }: Medication) {
  const call = caller.asServer();
  const [today, now] = [call.now().startOf('day').toISO()!, call.now().toISO()!];
  const ofToday = { medicationBatchId, currentState: 'pass', scheduledFor: { $gte: today } } as const;
  const openIn = (scheduledFor: { $lt: string } | { $gte: string; $lt?: string }) =>
    call.list('medicationTasks', {
      medicationBatchId,
      currentState: 'created',
      scheduledFor,
      $sort: { scheduledFor: 1 },
    });
  // forms offer another start for a schedule that had no dose before
  const begun = call
    .list('medicationSchedules', { medicationId: id })
    .flatMap((one) => (restartOf(one, call.now()) === undefined ? [] : one.id));
  // Counts three things the same way before and after: doses of today still open though a later
  // one was given, open ones of past days from schedules in begun, and those from now on. As begun
  // is read once, before the correction, schedules that are added by it aren't part of the past
  // ones.
  function open() {
    const [given] = call.list('medicationTasks', { ...ofToday, $sort: { scheduledFor: -1 }, $limit: 1 });
    const passed = given ? openIn({ $gte: today, $lt: given.scheduledFor }) : [];
    const past = openIn({ $lt: today }).filter(({ medicationScheduleId }) => begun.includes(medicationScheduleId!));
    return { passed, past: past.length, ahead: openIn({ $gte: now }).length };
  }
  const before = open();
  return () =>
    caller.atEnd(`plan of ${medicationBatchId}`, () => {
      const { passed, past, ahead } = open();
      const [first] = passed;
      // Doses that had been passed over before the correction aren't its doing, so only a rise in
      // their number leads to a question.
      if (first && passed.length > before.passed.length) {
        const when = timeOf(call, first.scheduledFor);
        askBeforeSaving(caller, `A later dose was given today. That of ${when} would still be due.`);
      }
      const missed = `${counted(past - before.past, 'dose')} of past days would count as missed.`;
      const advice = 'If the prescription has changed, go back, and choose "Prescription Changed".';
      // With 2 open doses of past days before and 5 after, the question speaks of 3.
      if (past > before.past) askBeforeSaving(caller, `${missed} ${advice}`);
      // Read after the correction, so that isPrn and schedules are the new ones. The version has
      // to be still there under its id. The last question is for a plan that had doses ahead and
      // has lost all of them.
      const { isPrn, schedules } = versionsOf(call, medicationBatchId).find((one) => one.id === id)!;
      // without schedules, its user knows
      if (!before.ahead || ahead || isPrn || !schedules.length) return;
      // No task is left ahead, so the next dose can only lie beyond the days planned already.
      const next = nextLater(call, medicationBatchId);
      const none = `No dose would be due in the next ${plannedAhead.days} days.`;
      askBeforeSaving(caller, next ? `The next dose would be due on ${dayOf(call, next)}.` : none);
    });
}
