import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import type { MedicationMar, MedicationTask, MedicationTaskAmount } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Body } from '../records/query-types.ts';
import { askFirst } from '../records/confirmations.ts';
import { sentence, timeOf } from '../records/outdated.ts';
import { isChanged } from '../records/relations.ts';
import { isGivenNow } from '../../src/core/doses/as-needed-limits.ts';
import { obstacleOf } from '../../src/core/doses/may-be-given.ts';
import { isHeldAt } from '../../src/core/doses/pauses.ts';
import { medicationName } from '../../src/core/doses/texts.ts';
import { isInWindow, timeWindow } from '../../src/core/doses/time-window.ts';
import { askIfHeld, checkPackages, checkPresence, refuseStopped, versionsOf } from './medications/in-force.ts';
import { askIfBefore } from './medications/limits.ts';
import { clearRecord, planLater } from './medications/plan.ts';
import { checkDose } from './medications/prescribed-dose.ts';
import { fillPlace } from './medications/recorded-doses.ts';
import { replacementOf, type Replacement } from './medications/replaced.ts';
import { putBack, setAside } from './medications/set-aside.ts';

const MINUTE = 60_000;

type State = MedicationTask['currentState'];
type Step = MedicationMar['state'];

/** Entries in the administration record that belong to each state of a dose. */
const entriesOf: Record<State, readonly Step[]> = {
  created: [],
  pop: ['pop'],
  pass: ['pop', 'pass'],
  omit: ['omit'],
  popOmitted: ['pop', 'omit'],
  passOmitted: ['pop', 'pass', 'omit'],
};
/** States that clients can set. The server sets the other omitted states. */
const isWanted = (state: State): state is 'created' | Step => ['created', 'pop', 'pass', 'omit'].includes(state);
const omittedFrom: Partial<Record<State, State>> = { created: 'omit', pop: 'popOmitted', pass: 'passOmitted' };
const words: Record<Step, string> = { pop: 'prepared', pass: 'gave', omit: 'omitted' };

/** Names the medication in refusals, because several doses can be recorded at once. */
const medicationOf = (call: Call, { medicationId }: MedicationTask) =>
  medicationName(call.list('medications', { id: medicationId })[0], 'this medication');

/** "Dana Ortiz gave Lisinopril at 8:05 PM." */
function lastChange(call: Call, task: MedicationTask) {
  const state = entriesOf[task.currentState]!.at(-1);
  const [entry] = call.list('medicationMars', { medicationTaskId: task.id, state: state ?? null });
  const did = `${entry ? words[entry.state] : 'changed'} ${medicationOf(call, task)}`;
  return sentence(call, entry?.performedBy ?? task.updatedBy, did, entry?.performedAt ?? task.updatedAt);
}

function whyReplaced(call: Call, task: MedicationTask, { dueAt, schedule }: Replacement) {
  const name = medicationOf(call, task);
  if (schedule) return `${name} has changed since this was prepared. Prepare it again.`;
  const [before, now] = [task.scheduledFor, dueAt].map((time) => time && call.inZone(time).toFormat('h:mm a'));
  return `${name} is no longer due at ${before}${now ? `, but at ${now}` : ''}. Undo this dose.`;
}

/**
 * Refuses doses that are too early, too late, or no longer prescribed like this. `givenAt` is only known if the user has
 * chosen a time.
 */
function checkMoment(call: Call, to: State, task: MedicationTask, givenAt?: string | null) {
  const { medicationId, medicationBatchId, residentId, scheduledFor } = task;
  if (call.session.isServer) return;
  checkPresence(call, residentId, givenAt ?? new Date().toISOString());
  const versions = versionsOf(call, medicationBatchId);
  const own = versions.find(({ id }) => id === medicationId)!;
  const giving = { now: Date.now(), givenAt, isFact: isFactual(to, givenAt) };
  const zone = call.now().zoneName!;
  const obstacle = obstacleOf(scheduledFor, own, versions, zone, giving);
  refuseStopped(own, obstacle?.reason);
  if (obstacle) throw new Conflict(whyReplaced(call, task, obstacle));
  if (givenAt) askIfBefore(call, medicationOf(call, task), versions, givenAt);
  if (givenAt && isHeldAt(own, givenAt)) askIfHeld(call, own, givenAt);
  if (call.may('medication.tasks.overrideTimeRestrictions')) return;
  const restriction = call.setting(`general.medication.${to === 'pop' ? 'prep' : 'given'}TimeRestrictions`);
  const window = timeWindow(scheduledFor, restriction, zone);
  if (!window || isInWindow(Date.now(), window)) return;
  const text = (moment: string | number, format = 'h:mm a') =>
    call.inZone(new Date(moment).toISOString()).toFormat(format);
  const times = `from ${text(window.from)} to ${text(window.until)} on ${text(scheduledFor, 'MMM d')}`;
  const what = `${to === 'pop' ? 'prepared' : 'given'} ${times}`;
  throw new Conflict(`${medicationOf(call, task)} of ${text(scheduledFor)} can be ${what}.`);
}

/** A dose that was given before is a fact, whatever speaks against giving it now. */
const isFactual = (to: State, givenAt?: string | null) =>
  to === 'pass' && !isGivenNow(givenAt ?? undefined, Date.now());

/** What a client asks for, and what the administration record says so far. */
function changeOf(call: Call, before: MedicationTask, after: MedicationTask, changes: Body<'medicationTasks'>) {
  const { amounts, omission } = changes;
  const from = before.currentState;
  const to = changes.currentState!;
  if (!isWanted(to)) throw new BadRequest(`Invalid dose state "${to}"`);
  const behind = entriesOf[from]!;
  return {
    before,
    after,
    changes,
    from,
    to,
    behind,
    /**
     * Both directions name the new state, but only a step forward has amounts or a reason. This way, a tap on an outdated
     * screen never undoes what a colleague did.
     */
    isForward: to !== 'created' && (!!amounts || !!omission || !behind.includes(to)),
    isOmitted: behind.includes('omit'),
    entries: call.list('medicationMars', { medicationTaskId: before.id }),
    performedBy: changes.performedBy ?? omission?.performedBy ?? call.author,
    performedAt: changes.performedAt ?? omission?.performedAt ?? new Date().toISOString(),
  };
}
type Change = ReturnType<typeof changeOf>;

/** Whether a colleague was faster: the dose is no longer as its user saw it. */
function isOutdated({ changes, from, to, behind, isForward, isOmitted, entries, performedBy }: Change) {
  if (to === 'created') return !!changes.amounts && !['created', 'pop'].includes(from);
  if (isForward) return isOmitted ? to === 'omit' : behind.includes(to);
  const giver = entries.find(({ state }) => state === 'pass')?.performedBy;
  return to === 'pass' && from === 'pass' && giver !== performedBy;
}

/** Refuses what is outdated, not prescribed like this, or not permitted. */
function check(call: Call, change: Change) {
  const { before, after, changes, from, to, behind, isForward, isOmitted, performedAt } = change;
  const { amounts, omission, amountNotes } = changes;
  const taken = { at: performedAt, before: call.list('medicationTaskAmounts', { medicationTaskId: before.id }) };
  checkPackages(call, before.medicationBatchId, [...(amounts ?? []), ...(omission?.amounts ?? [])], taken);
  if (isOutdated(change)) throw new Conflict(lastChange(call, before));
  if (to === 'created' && amounts?.length) throw new BadRequest('A dose that is still to be given has no amount');
  if (isForward && to !== 'omit' && !call.session.isServer) {
    checkMoment(call, to, before, changes.performedAt);
    if (!behind.includes('pop') && !amounts?.length)
      throw new BadRequest('This dose was not prepared. Enter the amount.');
    checkDose(call, after, amounts as MedicationTaskAmount[], isFactual(to, changes.performedAt));
  }
  // an omitted dose that is given after all loses its omission
  if ((isForward ? isOmitted : from !== to) && !call.may('medication.tasks.delete'))
    throw new Forbidden("You don't have permission to undo what was recorded");
  // whoever may only undo changes nothing else
  if (!call.may('medication.tasks.create') && (isForward || from === to || (to !== 'created' && amountNotes)))
    throw new Forbidden("You don't have permission to prep, give, or omit");
}

/** What was given or omitted had been prepared before that. An entered time counts, but a colleague's entry may say that it is wrong. */
function prepareEarlier(call: Call, { before, entries, performedAt, performedBy }: Change) {
  const prepared = entries.find(({ state }) => state === 'pop');
  // entered times have no seconds
  if (!prepared || Date.parse(prepared.performedAt) - Date.parse(performedAt) < MINUTE) return;
  if (![call.author, performedBy].includes(prepared.performedBy) && !call.session.isServer) {
    const told = sentence(call, prepared.performedBy, `prepared ${medicationOf(call, before)}`, prepared.performedAt);
    askFirst(call, `${told} You entered ${timeOf(call, performedAt)}.`);
  }
  call.patch('medicationMars', prepared.id, { performedAt });
}

/** Prepares, gives or omits a dose. */
function record(call: Call, change: Change) {
  const { after, from, to, entries } = change;
  if (to !== 'pop') prepareEarlier(call, change);
  after.currentState = to === 'omit' ? omittedFrom[from]! : to;
  const others = entries.filter(({ state }) => state !== to);
  enter(call, change, others);
  // a dose that was given under another version may have counted for this one, and counts for the next one now
  const { medicationId, medicationBatchId, scheduledFor } = after;
  if (to === 'pass' && call.count('medications', { batchId: medicationBatchId }) > 1)
    planLater(call, medicationId, call.inZone(scheduledFor));
}

/** Takes back what was recorded after the wanted state. If that is the present one, the request is a repeated one. */
function undo(call: Call, change: Change) {
  const { before, after, from, to, isOmitted, entries } = change;
  // not if the dose is given after all: the omitted drugs may still have to be destroyed
  if (isOmitted && to !== 'omit') putBack(call, before.id);
  after.currentState = to === 'omit' ? from : to;
  after.amount = before.amount;
  // its prescription may have changed since: then another dose is due instead, or none
  planLater(call, before.medicationId, call.inZone(before.scheduledFor));
  if (to !== 'created') return enter(call, change, entries);
  after.amountNotes = null;
  const schedule = replacementOf(call, before)?.schedule;
  if (schedule) Object.assign(after, { medicationScheduleId: schedule.id, medicationId: schedule.medicationId });
  clearRecord(call, before.id);
  fillPlace(call, after);
}

/** Makes the administration record follow the new state. Of its entries, only `valid` ones may stay. */
function enter(
  call: Call,
  { before, after, changes, entries, performedBy, performedAt }: Change,
  valid: typeof entries,
) {
  const { id: medicationTaskId, residentId, medicationId, medicationBatchId } = before;
  const standing = entriesOf[after.currentState]!;
  const kept = valid.filter(({ state }) => standing.includes(state));
  for (const { id, omittedMedicationId } of entries.filter((entry) => !kept.includes(entry))) {
    call.remove('medicationMars', id);
    if (omittedMedicationId) call.remove('omittedMedications', omittedMedicationId);
  }
  const of = { residentId, medicationId, medicationBatchId, medicationTaskId };
  for (const state of standing.filter((state) => !kept.some((entry) => entry.state === state)))
    call.create('medicationMars', {
      ...of,
      state,
      performedBy,
      performedAt,
      omittedMedicationId: state === 'omit' ? omit(call, of, changes.omission, after.amountNotes) : null,
    });
}

function omit(
  call: Call,
  of: Body<'omittedMedications'>,
  omission: Body<'medicationTasks'>['omission'],
  amountNotes: string | null,
) {
  if (!omission?.reasonId) throw new BadRequest('Enter a reason for the omission');
  const { reasonId, notes, amounts = [], shouldDestroy } = omission;
  const own = omission.amountNotes !== amountNotes && omission.amountNotes;
  const said = { reasonId, notes: [notes, own].filter(Boolean).join('\n'), amounts };
  const omitted = call.create('omittedMedications', { ...of, ...said });
  if (shouldDestroy) setAside(call, omitted, omission);
  return omitted.id;
}

export default {
  records: {
    medicationTasks: {
      lastChange,
      body: {
        // the rule below reads these
        omission() {},
        performedBy() {},
        performedAt() {},
      },
      defaults: { currentState: 'created' },
      fixed: ['medicationId', 'medicationBatchId', 'medicationScheduleId', 'scheduledFor'],
      rule(call, before, after, changes) {
        if (!before) return;
        if ('currentState' in changes) {
          const change = changeOf(call, before, after, changes);
          check(call, change);
          (change.isForward ? record : undo)(call, change);
        } else if (!call.session.isServer && (changes.amounts || isChanged(before, after, 'amount', 'amountNotes')))
          throw new BadRequest("An amount can't be changed without a step of its dose");
      },
    },
    medicationMars: {
      fixed: ['medicationTaskId', 'state', 'performedAt', 'omittedMedicationId', 'medicationId', 'medicationBatchId'],
      past: ['performedAt'],
      rule(call, before, after) {
        if (!before || !isChanged(before, after, 'performedBy')) return;
        if (!call.may('facilityUser.general.overrideRecordedBy'))
          throw new Forbidden("You don't have permission to change who did this");
      },
    },
  },
} satisfies Area;
