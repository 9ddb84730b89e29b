import { BadRequest, Conflict, Forbidden } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import type { Entry, Fields } from '../records/relations.ts';
import { nameOf } from './medications/names.ts';
import { clearRecord, scheduleInstead } from './medications/plan.ts';
import { putBack, setAside } from './medications/set-aside.ts';

/** What was done with a dose in each state: its entries in the administration record. */
const entriesOf: Record<string, readonly string[]> = {
  created: [],
  pop: ['pop'],
  pass: ['pop', 'pass'],
  omit: ['omit'],
  popOmitted: ['pop', 'omit'],
  passOmitted: ['pop', 'pass', 'omit'],
};
/** What can be asked for. How far a dose was when it was omitted the server knows itself. */
const wanted = ['created', 'pop', 'pass', 'omit'];
const omittedFrom: Record<string, string> = { created: 'omit', pop: 'popOmitted', pass: 'passOmitted' };
const words: Record<string, string> = { pop: 'prepared', pass: 'gave', omit: 'omitted' };

/** Comes from the prescription: to give a dose is no right to move it. */
const planned = ['residentId', 'medicationId', 'medicationBatchId', 'medicationScheduleId', 'scheduledFor'];

const inZone = (call: Call, time: string) => DateTime.fromISO(time, { zone: call.now().zone });
/** Many doses can be recorded at once: what is refused has to say which one it is about. */
const medicationOf = (call: Call, { medicationId }: Entry) =>
  nameOf(call.list('medications', { id: medicationId })[0] ?? { genericName: 'this medication' });

/** A colleague was faster: says who, so that no dose is given twice. */
function refuse(call: Call, task: Entry, entry: Entry | undefined): never {
  const { firstName = 'Someone', lastName = '' } = entry?.['performer'] ?? {};
  const what = `${words[entry?.['state']] ?? 'changed'} ${medicationOf(call, task)}`;
  const time = entry ? ` at ${inZone(call, entry['performedAt']).toFormat('h:mm a')}` : '';
  throw new Conflict(`${`${firstName} ${lastName}`.trim()} ${what}${time}.`);
}

/** Doses are prepared and given around their time, unless a role frees from that, and as they are prescribed by then. */
function checkMoment(call: Call, to: string, task: Entry) {
  const { medicationId, scheduledFor } = task;
  if (call.session.isServer) return;
  if (call.count('medications', { id: medicationId, statusId: 'hold' }))
    throw new Conflict(`On hold: ${medicationOf(call, task)}.`);
  if (call.count('medications', { id: medicationId, statusId: 'dc', discontinuedAt: { $lte: scheduledFor } }))
    throw new Conflict(`Discontinued: ${medicationOf(call, task)}.`);
  if (scheduleInstead(call, task))
    throw new Conflict(`${medicationOf(call, task)} has changed since this was prepared. Please prepare it anew.`);
  if (call.session.rights.has('medication.tasks.overrideTimeRestrictions')) return;
  const code = `general.medication.${to === 'pop' ? 'prep' : 'given'}TimeRestrictions`;
  const { enabled, minutesBefore, minutesAfter, startOfDay } = call.list('facilitySettings', { code })[0]!['jsonValue'];
  const [now, due] = [call.now(), inZone(call, scheduledFor)];
  const from = due.minus({ minutes: minutesBefore ?? 0 });
  const until = due.plus({ minutes: minutesAfter ?? 0 });
  if (!enabled || ((startOfDay ? now.hasSame(due, 'day') : now >= from) && now <= until)) return;
  const [day, opens, ends] = [due, startOfDay ? due.startOf('day') : from, until].map((one) => one.toFormat('h:mm a'));
  const what = `${to === 'pop' ? 'prepared' : 'given'} from ${opens} to ${ends} on ${due.toFormat('MMM d')}`;
  throw new Conflict(`${medicationOf(call, task)} of ${day} can be ${what}.`);
}

/**
 * One step of a dose: something is done with it, or what was done is taken back. Both name the state to come, but only
 * who does something says how much or why. So a tap on a screen that is behind never undoes what a colleague did.
 */
function step(call: Call, before: Entry, after: Entry, changes: Fields) {
  const { id: medicationTaskId, residentId, medicationId, medicationBatchId } = before;
  const [from, to]: [string, string] = [before['currentState'], changes['currentState']];
  if (!wanted.includes(to)) throw new BadRequest(`A dose can't be made "${to}"`);
  const { amounts, omission } = changes;
  const behind = entriesOf[from]!;
  const isOmitted = behind.includes('omit');
  const isDone = to !== 'created' && (!!amounts || !!omission || !behind.includes(to));

  const entries = call.list('medicationMars', { medicationTaskId, $eager: { performer: true } });
  const last = entries.find(({ state }) => state === behind.at(-1));
  const performedBy = changes['performedBy'] ?? omission?.performedBy ?? call.session.facilityUserId;
  const performedAt = changes['performedAt'] ?? omission?.performedAt ?? new Date().toISOString();
  if (
    (isDone && (isOmitted ? to === 'omit' : behind.includes(to))) ||
    (to === 'created' && amounts && !['created', 'pop'].includes(from)) ||
    (to === 'pass' && from === 'pass' && last?.['performedBy'] !== performedBy)
  )
    refuse(call, before, last);
  if (isDone && to !== 'omit') checkMoment(call, to, before);
  if (isDone && from === 'omit' && !amounts) throw new BadRequest('This dose was not prepared before: how much is it?');
  if (!isDone && from !== to && !call.session.isServer && !call.session.rights.has('medication.tasks.delete'))
    throw new Forbidden('None of your roles lets you take back what was recorded');

  // a dose that was given after all may have been another one: then what was dropped still has to be destroyed
  if (isOmitted && !isDone && to !== 'omit') putBack(call, medicationTaskId);
  after['currentState'] = to === 'omit' ? (omittedFrom[from] ?? from) : to;
  if (to === 'created') {
    after['amountNotes'] = null;
    const schedule = scheduleInstead(call, before);
    if (schedule) Object.assign(after, { medicationScheduleId: schedule.id, medicationId: schedule['medicationId'] });
    return clearRecord(call, medicationTaskId);
  }
  const standing = entriesOf[after['currentState']]!;
  const kept = entries.filter(({ state }) => standing.includes(state) && !(isDone && state === to));
  for (const { id, omittedMedicationId } of entries.filter((entry) => !kept.includes(entry))) {
    call.remove('medicationMars', id);
    if (omittedMedicationId) call.remove('omittedMedications', omittedMedicationId);
  }
  const of = { residentId, medicationId, medicationBatchId, medicationTaskId };
  for (const state of standing.filter((state) => !kept.some((entry) => entry['state'] === state)))
    call.create('medicationMars', {
      ...{ ...of, state, performedBy, performedAt },
      omittedMedicationId: state === 'omit' ? omit(call, of, omission, after['amountNotes']) : null,
    });
}

function omit(call: Call, of: Fields, omission: Fields | undefined, amountNotes: string | null) {
  const { reasonId, notes, amounts = [], shouldDestroy } = omission ?? {};
  if (!reasonId) throw new BadRequest('Why was this dose omitted?');
  const own = omission!['amountNotes'] !== amountNotes && omission!['amountNotes'];
  const said = { reasonId, notes: [notes, own].filter(Boolean).join('\n'), amounts };
  const omitted = call.create('omittedMedications', { ...of, ...said });
  if (shouldDestroy) setAside(call, omitted, omission!);
  return omitted.id;
}

export default {
  records: {
    medicationTasks: {
      body: {
        // how a step was made: the rule reads them with the rest
        omission() {},
        performedBy() {},
        performedAt() {},
      },
      rule(call, before, after, changes) {
        if (!after) return;
        after['currentState'] ??= 'created';
        if (before && !call.session.isServer && planned.some((name) => before[name] !== after[name]))
          throw new Forbidden('What is due, when and for whom is said by the prescription');
        if (before && 'currentState' in changes) step(call, before, after, changes);
      },
    },
    medicationMars: {
      rule({ session }, before, after) {
        if (!before || !after || before['performedBy'] === after['performedBy'] || session.isServer) return;
        if (!session.rights.has('facilityUser.general.overrideRecordedBy'))
          throw new Forbidden('None of your roles lets you change who did this');
      },
    },
  },
} satisfies Area;
