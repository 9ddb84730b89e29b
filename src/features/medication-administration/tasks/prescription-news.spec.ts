/*
 * Checks what `newsOf` says about a dose when a second version of its prescription exists. Each
 * row of the table builds two versions and one task, due at 8:00 PM, and asks at a fixed time 90
 * minutes later. The rows vary the state of the dose, the version it belongs to, and the times,
 * amount and start of version 2.
 */
import { expect, it } from 'vitest';
import { newsOf } from './prescription-news';
import type { MedicationTaskGraph } from './task';

const zone = 'America/Los_Angeles';
/**
 * The first start lies 30 minutes before the fixed time, so version 2 applies by then. The second
 * is exactly 24 hours after the dose was due, so version 2 applies only from the next dose on.
 */
const starts: Record<string, string> = { '21:00': '2024-03-06T05:00:00.000Z', tomorrow: '2024-03-07T04:00:00.000Z' };
/**
 * A start that isn't in `starts`, like the default, falls back to midnight in Los Angeles on March
 * 1 or 2, by version number. `createdAt` has to be later than the due time, or the row that starts
 * tomorrow would get no news.
 */
const version = (version: number, times: string[], value: string, start = '00:00') => ({
  id: `m${version}`,
  version,
  active: version === 2,
  createdAt: '2024-03-08T16:00:00.000Z',
  measurementId: 'mg',
  strength: '10',
  formId: 'tablet',
  statusId: 'active',
  schedules: [
    {
      id: `s${version}`,
      medicationId: `m${version}`,
      isActive: true,
      dtstart: starts[start] ?? `2024-03-0${version}T08:00:00.000Z`,
      frequencyTypeId: 'daily',
      doseMeasurementId: 'mg',
      dose: { value },
      times: times.map((time) => ({ time })),
    },
  ],
});

it.each([
  ['is the same', 'pop', 'm2', ['20:00'], '20', undefined],
  ['is stronger', 'pop', 'm1', ['20:00'], '20', /^The prescription has changed\. The dose is now 20\smg\. Undo/],
  ['moved', 'pop', 'm1', ['21:00'], '10', /^This dose is no longer due now, but at 9:00 PM\. Undo the preparation\.$/],
  ['was dropped', 'pop', 'm1', [], '10', /^This dose is no longer due\. Undo the preparation\.$/],
  [
    'moved before it was prepared',
    'created',
    'm1',
    ['21:00'],
    '10',
    /^This dose is no longer due now, but at 9:00 PM\.$/,
  ],
  [
    'was overdue when it became stronger',
    'created',
    'm1',
    ['20:00'],
    '20',
    /^The prescription has changed since/,
    '21:00',
  ],
  ['is the last of its amount', 'created', 'm1', ['20:00'], '20', /^The prescription has changed since/, 'tomorrow'],
  ['was given', 'pass', 'm1', ['21:00'], '10', undefined],
] as const)(
  'a dose that %s says so before it is given',
  (_, currentState, medicationId, times, value, news, start?) => {
    const versions = [version(1, ['20:00'], '10'), version(2, [...times], value, start)];
    // 8:00 PM in Los Angeles
    const task = { medicationId, scheduledFor: '2024-03-06T04:00:00.000Z', currentState, versions };
    const said = newsOf(task as unknown as MedicationTaskGraph, { now: Date.parse('2024-03-06T05:30:00.000Z'), zone });
    // Markup is stripped first, so the patterns describe only the text that is read.
    if (news) expect(said?.replace(/<[^>]+>/g, '')).toMatch(news);
    else expect(said).toBeUndefined();
  },
);
