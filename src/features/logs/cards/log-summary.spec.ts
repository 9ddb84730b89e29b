/*
 * Checks how logs of each type are summed up, with one table row per case: the type, a partial log
 * and the expected line. The facts are joined into a single text, so a row fails if one is
 * missing, added or out of order.
 */
import { LogTypeId } from '../../../core/logs/log-types';
import { Fact, logSummary } from './log-summary';

/**
 * Has no size, severity or isNew, so the second entry of the body check row shows that a bare
 * observation reads "Bruise, Front Left Knee".
 */
const observation = { bodyAbnormalityId: 'bruise', bodyPlaneId: 'front-left', bodyPartId: 'knee' };

// Null drops a value but 0 is kept, as in "Asleep: 0 hr". The two oxygen rows sit on either side
// of a limit: a level of 90 raises no alarm, while 89 marks both the level and the same pulse of
// 61.
it.each<[LogTypeId, object, string]>([
  ['activity', {}, ''],
  ['behavior', { behavior: { name: 'Wandering' }, notes: 'At night' }, 'Wandering, Notes At night'],
  ['bp', { systolic: 120, diastolic: 80, pulse: null }, 'Sys: 120, Dia: 80'],
  ['bs', { level: 95.5 }, '95.5 mg/dL'],
  [
    'bodyCheck',
    { observations: [{ ...observation, size: '2', severityLevelId: 1, isNew: true }, observation] },
    '2" Negligible Bruise (new), Front Left Knee, Bruise, Front Left Knee',
  ],
  ['bm', { bmSizeId: 'sm', bmTextureId: 'soft' }, 'Size: Small, Texture: Soft'],
  ['food', { mealTypeId: 'lunch', amount: 0 }, 'Lunch, Amount: 0%'],
  ['mood', { mood: 'sad' }, 'Sad'],
  ['oxygen', { level: 90, pulse: 61 }, '90% SpO2, Pulse: 61'],
  ['oxygen', { level: 89, pulse: 61 }, '89% SpO2 (!), Pulse: 61 (!)'],
  ['position', { fromPositionId: 'sit', toPositionId: 'lie', toSideId: 'left' }, 'Lying Left'],
  ['seizure', { duration: '01:30', symptoms: [{}] }, '01:30, 1 Symptom'],
  ['seizure', { duration: null, symptoms: [{}, {}] }, '2 Symptoms'],
  // a new log as the server returns it, without related records
  ['seizure', { duration: '00:40' }, '00:40'],
  ['bodyCheck', {}, ''],
  ['shower', { wasGiven: false }, 'No'],
  ['sleep', { hoursAsleep: 0, hoursAwake: null, timesUp: null }, 'Asleep: 0 hr'],
  ['temp', { temperature: 98.6 }, '98.6 °F'],
  ['urine', { amount: 300, measurementId: 'ml', color: 'dark' }, '300ml, Dark Yellow'],
  ['water', { amount: 8 }, '8 oz.'],
  ['weight', { weight: 150 }, '150 lbs.'],
  ['note', { notes: 'Slept well' }, 'Slept well'],
])('%s %o: "%s"', (type, log, summary) => {
  // The cast gives the functions of all types one signature, since the rows hold only parts of a
  // log.
  const facts = (logSummary[type] as (log: object) => Fact[])(log);
  // Absent parts are dropped before joining: the text "89% SpO2" without a label, but alarming,
  // reads "89% SpO2 (!)".
  const read = ({ label, text, isNew, isAlarming }: Fact) =>
    [label, text, isNew && '(new)', isAlarming && '(!)'].filter(Boolean).join(' ');
  expect(facts.map(read).join(', ')).toBe(summary);
});
