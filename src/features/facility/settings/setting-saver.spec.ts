/*
 * Checks that `SettingSaver` builds each change on the value sent last, that rows convert between
 * shown and stored answers, and that alert parts keep what they do not show. The first test puts a
 * signal in place of the facility's settings and ends requests by calling `onComplete` by hand.
 * The others call `read` and `write` directly and need no injector.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { startStore } from '../../../data/testing/store';
import { CurrentFacility } from '../../../store/session/current-facility';
import { alertParts } from '../alerts/alert-setting';
import { ALERTS } from '../alerts/alerts';
import { SETTING_PANELS } from './general-settings';
import { SettingSaver } from './setting-saver';

const window = 'general.medication.prepTimeRestrictions';
const stored = { enabled: true, minutesBefore: 100, minutesAfter: 60, startOfDay: false };
const rows = SETTING_PANELS.flatMap((panel) => panel.rows);
/**
 * A name that no panel has gives undefined here, and the test then fails at its first use of the
 * row.
 */
const rowOf = (name: string) => rows.find((row) => row.name === name)!;

describe('facility settings', () => {
  it('keep answers that are given at once on several screens, and forget refused ones', () => {
    const settings = signal<Record<string, object>>({ [window]: stored });
    TestBed.configureTestingModule({ providers: [{ provide: CurrentFacility, useValue: { settings } }] });
    startStore();
    const saver = TestBed.inject(SettingSaver);
    const change = (answer: object) => saver.change(window, (value) => ({ ...value, ...answer }), {});
    const first = change({ minutesBefore: 30 });
    // The first change has not completed yet, so this one must start from its value and not from
    // `stored`.
    const second = change({ startOfDay: true });
    expect(second).toMatchObject({ id: null, params: { query: { code: window } } });
    expect(second.changes.jsonValue).toEqual({ ...stored, minutesBefore: 30, startOfDay: true });
    expect(second.params.query.$was).toEqual(first.changes);
    // The first request ends while the second is on its way. Its value is no longer the one kept,
    // so the kept value of the second must stay.
    first.params.onComplete();
    expect(change({}).changes.jsonValue).toMatchObject({ startOfDay: true });
    // both were refused: what is stored counts again
    change({}).params.onComplete();
    // The change just completed was the last one sent, so nothing is kept any more. The signal
    // never changed, hence `minutesBefore` is 100 again and not 30.
    expect(change({ enabled: false }).changes.jsonValue).toEqual({ ...stored, enabled: false });
  });

  // The two number rows differ from the stored value by a factor of 60: 100 / 60 shows as 1.67,
  // and 0.15 * 60 is stored as 9. The email is stored in lower case.
  it.each([
    [`${window}:minutesBefore`, 1.67, 0.15, 9],
    [`${window}:minutesAfter`, 1, 1.1, 66],
    ['general.communication.deathReportSubmissionEmail:value', 'a@example.org', 'Ana@Example.org', 'ana@example.org'],
  ])('%s reads %s, and %s is stored as %s', (name, shown, answer, saved) => {
    const value = { ...stored, value: 'a@example.org' };
    const row = rowOf(name);
    expect(row.read(value)).toBe(shown);
    // The part of the name after the colon is the key that may change. All other keys have to come
    // back as they were.
    expect(row.write(answer, value)).toEqual({ ...value, [name.split(':')[1]!]: saved });
  });

  it('of alerts keep what one page does not show', () => {
    const parts = (path: string) => alertParts(ALERTS.find((row) => row.path === path)!);
    const ana = [{ id: 'u1', type: 'user' as const }];
    const reminder = parts('medication-task-reminder');
    const rule = { recipients: ana, minutes: 15 };
    // The answer is expected at the top level and inside `rule`. The 15 minutes stood only in the
    // rule, and they too are copied to the top.
    expect(reminder.recipients.write(ana, { enabledOn: null, rule: { recipients: [], minutes: 15 } })).toEqual({
      enabledOn: null,
      ...rule,
      rule,
    });
    // With nothing stored yet, the rule is filled up with an empty list of recipients.
    expect(reminder.minutes.write(5, {})).toMatchObject({ rule: { recipients: [], minutes: 5 } });
    const bowels = parts('no-bm-alert');
    const alert = { enabledOn: '2024-01-01T00:00:00.000Z', recipients: ana, days: 3 };
    expect(bowels.days.write(4, alert)).toEqual({ ...alert, days: 4 });
    // Switching off clears only the time, so recipients and days are kept for the next time.
    expect(bowels.isOn.write(false, alert)).toEqual({ ...alert, enabledOn: null });
    expect(parts('missed-care-task-alert').rules.read(undefined)).toEqual([]);
  });
});
