/*
 * Checks three components by what they render and emit: the date badge, the state button and the
 * menu button. Inputs are bound from plain objects, and services are replaced where a test has to
 * decide their answer. Each test waits until the fixture is stable before it reads the page, and
 * again after a click.
 */
import { inputBinding, outputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { PermissionService } from '../../store/session/permission.service';
import { VrmMenuButtonComponent } from '../lists/menu-button';
import { OverlayService } from '../overlay/overlay.service';
import { VrmDateStatusBadgeComponent } from './date-status-badge';
import { VrmStateButtonComponent } from './state-button';

/**
 * Makes one binding per property; the values stay constant for the whole test.
 */
const bind = (inputs: object) => Object.entries(inputs).map(([name, value]) => inputBinding(name, () => value));

/** Now: March 12, 3 PM in Los Angeles. */
it.each<[string, object, string]>([
  ['2024-03-13T07:00:00Z', { futurePrefix: 'Due' }, 'Due tomorrow'],
  ['2024-03-13T06:59:00Z', {}, 'Today'],
  ['2024-03-17T19:00:00Z', {}, 'In 5 days'],
  ['2024-03-13T07:00:00Z', { futurePrefix: 'Due', showFutureDate: false }, 'Due'],
  ['2024-05-01T19:00:00Z', { futurePrefix: 'Due' }, ''],
  ['2024-03-12T21:59:00Z', { pastPrefix: 'Expired', showPastDate: true }, 'Expired today'],
  ['2024-03-09T07:59:00Z', { pastPrefix: 'Expired', showPastDate: true }, 'Expired 4 days ago'],
  ['2024-03-09T07:59:00Z', { pastPrefix: 'Expired' }, 'Expired'],
])('says of %s with %j: %s', async (date, inputs, text) => {
  // Only `Date` is faked. Real timers keep running, so that waiting for the fixture can still end.
  vi.useFakeTimers({ now: new Date('2024-03-12T22:00:00Z'), toFake: ['Date'] });
  // The zone decides the results: 07:00 UTC on March 13 is midnight in Los Angeles and thus
  // tomorrow, while a minute earlier is still today. 07:59 UTC on March 9 is late on March 8
  // there, 4 days ago, although the clocks change in between.
  TestBed.inject(FacilityTimeService).setTimezone('America/Los_Angeles');
  const fixture = TestBed.createComponent(VrmDateStatusBadgeComponent, { bindings: bind({ date, ...inputs }) });
  await fixture.whenStable();
  expect(fixture.nativeElement.textContent.trim()).toBe(text);
  vi.useRealTimers();
});

const [scheduled, completed, omitted] = ['scheduled', 'completed', 'omitted'].map((id) => ({
  id,
  label: id,
  color: 'dark',
}));

// Each row has the states, the current value, what the picker returns, and the ids expected to be
// requested. "lost" matches neither state, so the first one that differs from it is taken.
it.each([
  ['the other of two', [scheduled, completed], 'scheduled', null, ['completed']],
  ['the first of two from neither', [scheduled, completed], 'lost', null, ['scheduled']],
  ['the one that was picked of three', [scheduled, completed, omitted], 'scheduled', omitted, ['omitted']],
  ['nothing when the picker was left', [scheduled, completed, omitted], 'scheduled', undefined, []],
])('asks for %s', async (_, states, value, picked, expected) => {
  const asked: unknown[] = [];
  // Answers at once in place of the popover. With two states it is not asked.
  const overlay = { showPopover: async () => picked };
  TestBed.configureTestingModule({ providers: [{ provide: OverlayService, useValue: overlay }] });
  const bindings = [...bind({ states, value }), outputBinding('changed', (id) => asked.push(id))];
  const fixture = TestBed.createComponent(VrmStateButtonComponent, { bindings });
  await fixture.whenStable();
  fixture.nativeElement.querySelector('button').click();
  await fixture.whenStable();
  expect(asked).toEqual(expected);
  // The button only requests a state; its own value has to stay until the owner changes it.
  expect(fixture.componentInstance.value()).toBe(value);
});

it('offers what the user may do, and no button if that is nothing', async () => {
  const granted = { hasPermission: (id: string) => id === 'mine', hasFeatureFlags: (flag: string) => flag === 'on' };
  TestBed.configureTestingModule({ providers: [{ provide: PermissionService, useValue: granted }] });
  // Each of these is refused for a different reason: hidden outright, permission not granted,
  // feature flag off.
  const hidden = [{ hide: true }, { permission: 'other' }, { permission: 'mine', featureFlag: 'off' }];
  const shown = [{ permission: 'mine', featureFlag: 'on' }, {}];
  const offered = async (options: object[]) => {
    // The index becomes the label, so the two allowed options after three refused ones read "3"
    // and "4".
    const named = options.map((option, id) => ({ id, label: `${id}`, ...option }));
    const fixture = TestBed.createComponent(VrmMenuButtonComponent, { bindings: bind({ options: named }) });
    await fixture.whenStable();
    // With nothing to offer there is no button to click.
    fixture.nativeElement.querySelector('button')?.click();
    await fixture.whenStable();
    // Searches the whole document, so that a menu opened outside the fixture is found too.
    const items = [...document.querySelectorAll('[role=menuitem]')].map((item) => item.textContent.trim());
    // Removes the component before the next call, which counts menu items in the same document.
    fixture.destroy();
    return items;
  };
  expect(await offered(hidden)).toEqual([]);
  expect(await offered([...hidden, ...shown])).toEqual(['3', '4']);
});
