import { expect, it } from 'vitest';
import type { MedicationTask } from '../../../data/entities/records';
import { newsOf } from './prescription-news';

const zone = 'America/Los_Angeles';
const version = (version: number, times: string[], value: string) => ({
  ...{ id: `m${version}`, version, active: version === 2, createdAt: '2024-03-08T16:00:00.000Z' },
  ...{ measurementId: 'mg', strength: '10', formId: 'tablet', statusId: 'active' },
  schedules: [
    {
      ...{
        id: `s${version}`,
        medicationId: `m${version}`,
        isActive: true,
        dtstart: `2024-03-0${version}T08:00:00.000Z`,
      },
      ...{ frequencyTypeId: 'daily', doseMeasurementId: 'mg', dose: { value }, times: times.map((time) => ({ time })) },
    },
  ],
});

it.each([
  ['is the same', 'm2', ['20:00'], '20', undefined],
  ['is stronger', 'm1', ['20:00'], '20', /^The prescription has changed\. The dose is now 20\smg\./],
  ['moved', 'm1', ['21:00'], '10', /^This dose is no longer due now, but at 9:00 PM\. Undo the preparation\.$/],
  ['was dropped', 'm1', [], '10', /^This dose is no longer due\. Undo the preparation\.$/],
])('a prepared dose that %s says so before it is given', (_, medicationId, times, value, news) => {
  const versions = [version(1, ['20:00'], '10'), version(2, times, value)] as unknown as Parameters<typeof newsOf>[1];
  // 8:00 PM in Los Angeles
  const task = { medicationId, scheduledFor: '2024-03-06T04:00:00.000Z' } as MedicationTask;
  const said = newsOf(task, versions, zone);
  if (news) expect(said?.replace(/<[^>]+>/g, '')).toMatch(news);
  else expect(said).toBeUndefined();
});
