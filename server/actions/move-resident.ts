import { BadRequest, Conflict } from '@feathersjs/errors';
import { DateTime } from 'luxon';
import { Exact } from '../../src/core/doses/exact.ts';
import { isEndedAt } from '../../src/core/doses/pauses.ts';
import { givenOf, plannedDoses } from '../../src/core/doses/replaced.ts';
import { versionsInForce } from '../../src/core/doses/versions-in-force.ts';
import { plannedAhead } from '../../src/core/time/planned-ahead.ts';
import type { Resident } from '../../src/data/entities/records.ts';
import type { Area } from '../records/areas.ts';
import type { Call } from '../records/call.ts';
import { type Fields } from '../records/relations.ts';
import type { Found } from '../records/query-types.ts';
import type { Key } from '../records/record-types.ts';
import type { table } from '../records/table.ts';
import { sessionOf } from '../session/login.ts';
import { checkRight } from '../session/rights.ts';
import { endTimeToSign } from './documents/signing-links.ts';
import { dosesToBring } from './medications/as-needed.ts';
import { quantityLeft } from './medications/package-history.ts';
import { OPEN } from './orders.ts';
import { clearAfter, momentOf, stopCarePlan } from './residents.ts';
import { copyCarePlan, schedulesFrom } from './residents/moved-schedules.ts';
import { Relocation } from './residents/relocation.ts';
import { askIfExpected } from './residents/same-person.ts';

const withSchedules = { $eager: { schedules: { $modify: 'active' } } } as const;
type Prescribed = Found<'medications', typeof withSchedules>;

/**
 * The doses from the day of the move on that the versions of a prescription want, but that aren't due any more: they were
 * given ahead of their hour, or before a change that moved them to a later one.
 */
function settled(call: Call, versions: Prescribed[], movedAt: string) {
  const day = DateTime.fromISO(movedAt, { zone: call.now().zone }).startOf('day');
  const until = day.plus(plannedAhead);
  const $in = versions.map(({ id }) => id);
  const of = { scheduledFor: { $gte: day.toISO() }, medicationId: { $in } };
  const tasks = [...call.list('medicationTasks', of), ...call.list('dosesElsewhere', of)];
  const due = plannedDoses(versions, day, until, givenOf(versions, tasks));
  const isDue = new Set(due.map(({ schedule, scheduledFor }) => `${schedule.id} ${scheduledFor}`));
  return plannedDoses(versions, day, until).filter(
    ({ schedule, scheduledFor }) => !isDue.has(`${schedule.id} ${scheduledFor}`),
  );
}

/** A package that waits to be destroyed as a whole. It goes no further. */
const isSetAside = (call: Call, medicationInventoryItemId: string) =>
  call.count('medicationDestructionItems', {
    medicationInventoryItemId,
    emptyOnDestroy: true,
    status: { $ne: 'destroyed' },
  }) > 0;

/** Prescriptions with their schedules and packages, as far as they are in force or planned. */
function copyMedications(relocation: Relocation, residentId: string) {
  const { here, there, movedAt } = relocation;
  const prescribed = here.list('medications', { residentId, ...withSchedules });
  for (const [medicationBatchId, versions] of Map.groupBy(prescribed, (one) => one.batchId)) {
    // a change may be planned: until then, the version before it goes on
    const goOn = versionsInForce(versions, Date.parse(movedAt)).filter(({ version }) => !isEndedAt(version, movedAt));
    if (!goOn.length) continue;
    const batchId = crypto.randomUUID();
    const given = settled(here, versions, movedAt);
    const givenElsewhere = dosesToBring(here, goOn.at(-1)!.version);
    // what was ordered is delivered to the old facility
    const waiting = { medicationBatchId, status: { $in: OPEN } };
    const needsOrdering = goOn[0]!.version.needsOrdering || here.count('medicationOrderItems', waiting) > 0;
    let parentId: string | null = null;
    const copies = new Map<string, string>();
    for (const [index, { version: stored }] of goOn.entries()) {
      const { schedules, ...medication } = stored;
      const own: Fields = { batchId, version: index + 1, active: true, parentId, needsOrdering };
      Object.assign(own, { givenElsewhere, movedFrom: medicationBatchId });
      const ofSchedules = new Map<string, string>();
      own.schedules = schedulesFrom(relocation, schedules, ofSchedules);
      parentId = relocation.copy('medications', medication, own).id;
      copies.set(medication.id, parentId);
      for (const { scheduledFor, schedule } of given.filter(({ version }) => version === stored))
        there.asServer().create('dosesElsewhere', {
          medicationId: parentId,
          medicationBatchId: batchId,
          medicationScheduleId: ofSchedules.get(schedule.id) ?? null,
          scheduledFor: DateTime.fromISO(relocation.sameDay(scheduledFor)!).toUTC().toISO()!,
        });
    }
    for (const item of here.list('medicationInventoryItems', { medicationBatchId, emptyOn: null })) {
      if (isSetAside(here, item.id)) continue;
      // the doses given from it are not copied
      const left = Exact.from(item.amount) && quantityLeft(here, item);
      if (left !== undefined && left <= 0) continue;
      // a package stays with the version that it was bought for or, if that has ended, is shown with the one in force
      const medicationId = copies.get(item.medicationId) ?? [...copies.values()][0];
      const amount = left === undefined ? item.amount : String(left);
      const dispensedAmount = item.dispensedAmount ?? item.amount;
      const of = { medicationId, medicationBatchId: batchId, amount, dispensedAmount };
      relocation.copy('medicationInventoryItems', item, of);
    }
  }
  // nobody asks for what has moved along
  const stillHere = { 'medication.residentId': residentId, emptyOn: null } as const;
  for (const { id, endDate } of here.list('medicationInventoryItems', stillHere))
    if (!isSetAside(here, id))
      here.patch('medicationInventoryItems', id, { emptyOn: movedAt, isEmpty: true, endDate: endDate ?? movedAt });
}

type OfResident = { [Type in Key]: 'residentId' extends (typeof table)[Type]['fields'][number] ? Type : never }[Key];

/**
 * What becomes of a resident's records at the new facility. Those that are copied refer only to the ones above them, and
 * to what `Relocation` brings along. History stays with the facility that wrote it.
 */
const belongings: Record<OfResident, 'copied' | 'left behind' | typeof copyMedications> = {
  allergies: 'copied',
  diagnoses: 'copied',
  medicalHistories: 'copied',
  medicalEvents: 'copied',
  residentInsurances: 'copied',
  residentDiets: 'copied',
  residentMedicalProfessionals: 'copied',
  behaviors: 'copied',
  residentContacts: 'copied',
  residentLogTypes: 'copied',
  medications: copyMedications,
  carePlanItems: copyCarePlan,
  appointments: 'left behind', // but for later ones
  residentGroupMembers: 'left behind',
  incidentReportResidents: 'left behind',
  activityLogs: 'left behind',
  activityResidents: 'left behind',
  behaviorLogs: 'left behind',
  bloodPressureLogs: 'left behind',
  bloodSugarLogs: 'left behind',
  bmLogs: 'left behind',
  bodyCheckLogs: 'left behind',
  foodLogs: 'left behind',
  moodLogs: 'left behind',
  oxygenLogs: 'left behind',
  positionLogs: 'left behind',
  seizureLogs: 'left behind',
  shiftNotes: 'left behind',
  showerLogs: 'left behind',
  sleepLogs: 'left behind',
  temperatureLogs: 'left behind',
  urineLogs: 'left behind',
  waterLogs: 'left behind',
  weightLogs: 'left behind',
  careTasks: 'left behind',
  medicationTasks: 'left behind',
  medicationMars: 'left behind',
  omittedMedications: 'left behind',
  prns: 'left behind',
  medicationInventoryItemCounts: 'left behind',
  medicationDestructionItems: 'left behind',
  medicationOrderItems: 'left behind',
  pharmacyApiMessages: 'left behind',
  proposedChanges: 'left behind',
  documents: 'left behind',
  documentPackets: 'left behind',
  residentAbsences: 'left behind',
};

function move(call: Call, resident: Resident, toFacilityId: string, movedAt: string) {
  const { session } = call;
  if (toFacilityId === session.facilityId) throw new BadRequest('This resident already lives at this facility');
  if (movedAt > new Date().toISOString()) throw new BadRequest("Date can't be in the future");
  if (resident.statusId !== 'active') throw new Conflict('This resident has already left');
  const there = call.as({ ...sessionOf(call, session.userId!, toFacilityId), isCopying: true });
  checkRight(there.session, 'create', 'residents');
  askIfExpected(call, there, resident);

  const here = call.as({ ...session, isServer: true }); // copies fields that the user can't see as well
  const relocation = new Relocation(here, there, movedAt);
  const residentId = resident.id;
  const appointments = here.list('appointments', { residentId, startAt: { $gt: movedAt } });
  clearAfter(call, residentId, movedAt);

  // like a birthday, the same day in every time zone
  const dayOfMove = DateTime.fromISO(movedAt, { zone: there.now().zone }).startOf('day');
  const admissionDate = dayOfMove.setZone('utc', { keepLocalTime: true }).toISO();
  const { id } = relocation.copy('residents', here.get('residents', residentId), { admissionDate });
  there.removeAll('residentLogTypes', { residentId: id }); // a new resident has all of them
  for (const [key, what] of Object.entries(belongings) as [OfResident, (typeof belongings)[OfResident]][]) {
    if (what === 'copied') relocation.copyAll(key, residentId);
    else if (what !== 'left behind') what(relocation, residentId);
  }

  for (const appointment of appointments) relocation.copy('appointments', appointment);

  call.patch('residents', residentId, { statusId: 'discharged', dischargedAt: movedAt });
  // nobody is asked to sign unfinished forms of a facility in which the resident no longer lives
  endTimeToSign(call, residentId, 'move');
  stopCarePlan(call, residentId);
}

export default {
  records: {
    residents: {
      actions: {
        moveResident: (
          call,
          resident,
          { toFacilityId, movedAt = new Date().toISOString() }: { toFacilityId: string; movedAt?: string },
        ) => move(call, resident, toFacilityId, momentOf(movedAt)),
      },
    },
  },
} satisfies Area;
