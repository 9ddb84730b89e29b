/*
 * Checks which request each page event leads to. Every row of `calls` pairs an event with the id,
 * data and query it should send; the test dispatches the event in a fresh store, waits until the
 * fake server has settled and compares its last request. The rows cover how filters turn into
 * query operators, how the query of a caller is merged, and which relations are loaded along.
 */
import { Action } from '@ngrx/store';
import { DateTime } from 'luxon';
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { InventoryItemDestructionModalActions } from '../medication-administration/destructions';
import { NewMedicationInventoryFormActions } from './inventory-pages';
import { getLogOfPrn, logActions } from '../logs/log-events';
import { LogsPageActions } from '../logs/logs-page';
import { MedicalProfessionalsManagerActions } from '../contacts/medical-professionals';
import {
  ResidentMedicationTasksPageActions,
  RoutineMarListPageActions,
} from '../medication-administration/medication-pass';
import { MedicationDetailInfoPageActions, MedicationListPageActions } from './medications';
import { GivePrnFormActions, PrnMarListPageActions } from '../medication-administration/prns';
import { ShiftNotesListPageActions } from '../notebook/shift-notes';

const zone = 'America/Los_Angeles';
/**
 * Midnight in the given zone, whatever the zone of the machine. On this date it is eight hours
 * behind UTC, so the day runs from 08:00Z to 07:59:59.999Z on the next, as `from` and `till` say.
 */
const startDate = DateTime.fromISO('2027-03-01', { zone });
const dateRange = { startDate, endDate: startDate.endOf('day') };
const from = '2027-03-01T08:00:00.000Z';
const till = '2027-03-02T07:59:59.999Z';
const days = { residentId: 'r1', dateRange };
/**
 * `omit` stands for three states in the query: `omit`, `popOmitted` and `passOmitted`. With `pop`
 * off, `pop` itself is left out but `popOmitted` still comes along.
 */
const state = { created: true, pop: false, pass: true, omit: true };
/**
 * `noresponse` has no value of its own to match; it becomes a test for null, joined by `$or` to
 * the list of the chosen responses, here `improved` and `worse`.
 */
const responses = { improved: true, nochange: false, worse: true, noresponse: true };
/**
 * Stands for a query that the caller passes in `params`; rows that use it expect it to survive
 * beside the fields of the request. Where both set the same key, the request wins: the script
 * upload is given another `$actions` and sends only its own.
 */
const query = { ofTheCaller: true };

/**
 * Leaving out `query` skips the comparison of queries, while an empty object demands an empty
 * query, as in the row that adds a medical professional. A null id marks requests that address
 * their records by query or by data. The same two limits of the day go out as `$gte` and `$lte`
 * for tasks and PRNs, but as `$between` for shift notes and logs.
 */
const calls: [Action, call: { id?: string | null; data?: unknown; query?: object }][] = [
  [
    RoutineMarListPageActions.loadMedicationTasks({
      medicationBatchId: 'b1',
      filters: { state, missedOnly: false, dateRange },
      params: { query },
    }),
    {
      query: {
        $limit: 100,
        $sort: { scheduledFor: -1 },
        $eager: {
          amounts: true,
          mars: { facilityUser: true, omittedMedication: { amounts: true } },
          schedule: true,
          medication: { $modify: 'forMarList' },
          behaviorLog: { behavior: true },
          bloodPressureLog: true,
          bloodSugarLog: true,
          bodyCheckLog: { observations: true },
          bmLog: true,
          foodLog: true,
          moodLog: true,
          oxygenLog: true,
          positionLog: true,
          seizureLog: { symptoms: { symptom: true } },
          showerLog: true,
          sleepLog: true,
          temperatureLog: true,
          urineLog: true,
          waterLog: true,
          weightLog: true,
        },
        medicationBatchId: 'b1',
        currentState: { $in: ['created', 'pass', 'omit', 'popOmitted', 'passOmitted'] },
        scheduledFor: { $gte: from, $lte: till },
        $skip: 0,
      },
    },
  ],
  [
    ResidentMedicationTasksPageActions.giveAllMedications({ changes: [{ id: 't1', currentState: 'pass' }] }),
    { id: null, data: [{ id: 't1', currentState: 'pass' }] },
  ],
  [
    PrnMarListPageActions.getPrns({ medicationBatchId: 'b1', filters: { responses, dateRange }, $skip: 100 }),
    {
      query: {
        $limit: 100,
        $eager: { medication: true, giver: true, responder: true },
        medicationBatchId: 'b1',
        $or: [{ response: { $null: true } }, { response: { $in: ['improved', 'worse'] } }],
        givenAt: { $gte: from, $lte: till },
        $skip: 100,
      },
    },
  ],
  [
    GivePrnFormActions.getPreviousPrns({ medicationBatchId: 'b1' }),
    {
      query: {
        medicationBatchId: 'b1',
        $limit: 100,
        $sort: { givenAt: -1 },
        $eager: { amounts: { medicationInventoryItem: true }, giver: true, medication: true },
      },
    },
  ],
  [
    MedicationListPageActions.bulkFlagToOrder({ ids: ['m1', 'm2'], params: { query } }),
    { id: null, data: { needsOrdering: true }, query: { ...query, id: { $in: ['m1', 'm2'] } } },
  ],
  [
    MedicationDetailInfoPageActions.uploadScriptImage({
      id: 'm1',
      imageUrl: 'data:,x',
      params: { query: { $actions: [{ other: true }] } },
    }),
    { id: 'm1', data: {}, query: { $actions: [{ uploadPrescriptionPicture: { imageUrl: 'data:,x' } }] } },
  ],
  [
    MedicationDetailInfoPageActions.deleteScriptImage({ id: 'm1', fileId: 'f1' }),
    { id: 'm1', data: { scriptImageFileId: null }, query: { $actions: [{ removeFile: { fileId: 'f1' } }] } },
  ],
  [
    MedicationDetailInfoPageActions.deleteMedication({ residentId: 'r1', batchId: 'b1' }),
    { id: null, query: { batchId: 'b1' } },
  ],
  [
    NewMedicationInventoryFormActions.getResidentMedicalProfessionals({ residentId: 'r1' }),
    { query: { residentId: 'r1', $eager: { medicalProfessional: true } } },
  ],
  [
    MedicalProfessionalsManagerActions.addResidentMedicalProfessional({
      residentId: 'r1',
      medicalProfessionalId: 'd1',
    }),
    { data: { residentId: 'r1', medicalProfessionalId: 'd1' }, query: {} },
  ],
  [
    InventoryItemDestructionModalActions.createMedicationDestructionItems({ data: [{ amount: '2' }] }),
    { data: [{ amount: '2' }] },
  ],
  [
    ShiftNotesListPageActions.loadShiftNotes({ residentId: 'r1', filters: { dateRange }, params: { query } }),
    {
      query: {
        ...query,
        $sort: { recordAt: -1 },
        $eager: { facilityUser: true },
        residentId: 'r1',
        recordAt: { $between: [from, till] },
      },
    },
  ],
  [logActions.bm.create({ bmSizeId: 'sm' }), { data: { bmSizeId: 'sm' } }],
  [getLogOfPrn.bp({ prnId: 'p1' }), { query: { prnId: 'p1', $limit: 1 } }],
  [
    LogsPageActions.getLogs.sleep(days),
    {
      query: {
        $eager: { facilityUser: true },
        $sort: { recordAt: -1 },
        recordAt: { $between: [from, till] },
        residentId: 'r1',
      },
    },
  ],
  [
    LogsPageActions.getLogs.activity(days),
    {
      query: {
        $joinRelation: { activityLog: true },
        $eager: { activityLog: { facilityUser: true, activityResidents: { resident: true } } },
        'activityLog.startAt': { $between: [from, till] },
        residentId: 'r1',
      },
    },
  ],
  [
    LogsPageActions.turnOffLog({ id: 'l1', residentId: 'r1', logTypeId: 'bp' }),
    { id: 'l1', query: { residentId: 'r1', logTypeId: 'bp' } },
  ],
];

// The type comes first in each row because it fills the `%s` in the title.
it.each(calls.map(([event, call]) => [event.type, event, call] as const))(
  '%s',
  async (_, event, { query, ...call }) => {
    const { server, store } = startStore();
    store.dispatch(event);
    // The request follows the dispatch asynchronously; read any earlier, `server.last` could miss
    // it.
    await settled();
    // Compares only the parts that a row lists, so a request may carry more than its id and data.
    expect(server.last).toMatchObject(call);
    // Stricter than the line above: a key too many in the query fails, which catches filters or
    // relations that should not be sent.
    if (query) expect(server.last.params.query).toEqual(query);
  },
);
