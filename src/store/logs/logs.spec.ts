import { FacilityTime } from '../../core/time/facility-time';
import { startStore } from '../../data/testing/store';
import { LogId } from './log-events';
import { metricsOf } from './log-metrics';
import { CareTaskLogsSelectors, logSelectors, TaskLogsSelectors } from './log-selectors';

const ft = new FacilityTime('America/Los_Angeles');
const observation = (severityLevelId: number, isNew = false) => ({ severityLevelId, isNew }) as never;
const observationsByLog = { c1: [observation(1, true), observation(3), observation(5)] };

describe('the figures of a log type', () => {
  it.each<[LogId, logs: object[], figures: string]>([
    ['mood', [{}], 'Records 1'],
    ['bp', [], 'Records 0, Avg. Systolic 0, Avg. Diastolic 0, Avg. Pulse 0'],
    [
      'bp',
      [
        { systolic: 121, diastolic: 80, pulse: 70 },
        { systolic: 130, diastolic: 81, pulse: null },
      ],
      'Records 2, Avg. Systolic 126, Avg. Diastolic 81, Avg. Pulse 70',
    ],
    ['bs', [{ level: 90 }, { level: 151 }], 'Records 2, Avg. 121, Low 90, High 151'],
    ['bodyCheck', [{ id: 'c1' }, { id: 'c2' }], 'Records 2, Observes 3, New 1, Moderate+ 2'],
    ['bm', [{ bmTextureId: 'liquid' }, { bmTextureId: 'soft' }], 'Records 2, Diarrhea 1'],
    [
      'food',
      [
        { mealTypeId: 'breakfast', amount: 50 },
        { mealTypeId: 'breakfast', amount: 75 },
      ],
      'Records 2, Avg. Breakfast 63%, Avg. Lunch 0%, Avg. Dinner 0%',
    ],
    ['oxygen', [{ level: 95, pulse: 61 }, { level: 96 }], 'Records 2, Avg. Level 96.0, Avg. Pulse 61'],
    ['shower', [{ wasGiven: true }, { wasGiven: false }, {}], 'Records 3, Given 1, Not Given 2'],
    [
      'sleep',
      [{ hoursAsleep: 7, timesUp: 2 }, { hoursAsleep: null }],
      'Records 2, Avg. Asleep 7.0hr, Avg. Awake 0.0hr, Avg. Times Up 2.0',
    ],
    ['temp', [], 'Records 0, Avg. 0.0, Low 0.0, High 0.0'],
    ['temp', [{ temperature: 98.6 }, { temperature: 99.5 }], 'Records 2, Avg. 99.1, Low 98.6, High 99.5'],
    [
      'water',
      [
        // still the first day in the facility, where it is 23:00
        { recordAt: '2027-03-02T07:00:00.000Z', amount: 8 },
        { recordAt: '2027-03-01T16:00:00.000Z', amount: 8 },
        { recordAt: '2027-03-02T16:00:00.000Z', amount: 10 },
      ],
      'Records 3, Avg. Daily 13oz',
    ],
    ['weight', [], 'Records 0, Diff -, First -, Last -'],
    ['weight', [{ weight: 150 }], 'Records 1, No Change 0.0lbs, First 150lbs, Last 150lbs'],
    ['weight', [{ weight: 147.5 }, { weight: 150 }], 'Records 2, Loss 2.5lbs, First 150lbs, Last 147.5lbs'],
  ])('%s of %o: %s', (type, logs, figures) => {
    const shown = metricsOf(type, logs as never[], { ft, observationsByLog });
    expect(shown.map(({ label, data, unit = '' }) => `${label} ${data}${unit}`).join(', ')).toBe(figures);
  });
});

describe('logs', () => {
  const at = (minute: number) => `2027-03-01T08:${minute}:00.000Z`;

  it('of a dose or a task: the newest, whatever its type; no dose follows from a shower', () => {
    const { server, read } = startStore();
    for (const [path, log] of [
      ['blood-pressure-logs', { id: 'new', medicationTaskId: 't1', recordAt: at(20) }],
      ['blood-pressure-logs', { id: 'old', medicationTaskId: 't1', recordAt: at(10) }],
      ['shower-logs', { id: 'shower', medicationTaskId: 't2', careTaskId: 'c2', recordAt: at(10) }],
      ['food-logs', { id: 'food', careTaskId: 'c1', recordAt: at(10) }],
      ['shift-notes', { id: 'note', careTaskId: 'c1', recordAt: at(10) }],
    ] as const)
      server.send(path, 'created', log);
    const ids = (logs: object) => Object.entries(logs).map(([owner, { id }]) => `${owner}: ${id}`);
    expect(ids(read(TaskLogsSelectors.selectTaskLogs))).toEqual(['t1: new']);
    expect(ids(read(CareTaskLogsSelectors.selectCareTaskLogs)).sort()).toEqual(['c1: note', 'c2: shower']);
  });

  it('of a resident and some days, with what they are shown with', () => {
    const { server, read } = startStore();
    server.send('behaviors', 'created', { id: 'b1', name: 'Wandering' });
    server.send('behavior-logs', 'created', { id: '1', residentId: 'r1', behaviorId: 'b1', recordAt: at(10) });
    server.send('behavior-logs', 'created', { id: '2', residentId: 'r2', behaviorId: 'b1', recordAt: at(10) });
    server.send('behavior-logs', 'created', { id: '3', residentId: 'r1', behaviorId: 'b1', recordAt: at(40) });
    server.send('activity-logs', 'created', { id: 'a1', recordAt: at(10) });
    for (const residentId of ['r1', 'r2'])
      server.send('activity-residents', 'created', { id: `of ${residentId}`, activityLogId: 'a1', residentId });

    const query = { residentId: 'r1', recordAt: { $gte: at(10), $lte: at(30) } };
    const { logs, metrics } = read(logSelectors.behavior.selectLogsAndMetrics(query));
    expect(logs).toMatchObject([{ id: '1', behavior: { name: 'Wandering' } }]);
    expect(metrics).toEqual([{ type: 'value', label: 'Records', data: 1 }]);
    expect(read(logSelectors.activity.selectLogsByQuery(query))).toMatchObject([{ id: 'a1', residentId: 'r1' }]);
  });
});
