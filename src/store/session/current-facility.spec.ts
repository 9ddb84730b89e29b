/*
 * Drives followTimezone with a test store by changing the user's facility and its settings, then
 * reading the zone from FacilityTimeService. The first setting is stored before followTimezone
 * runs, so the first expectation holds only if the zone is set during that call, with no waiting.
 */
import { TestBed } from '@angular/core/testing';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { AuthenticationActions, userFeature } from '../../data/session/user.state';
import { added, startStore } from '../../data/testing/store';
import { followTimezone } from './current-facility';

it('keeps the clock of the facility, from the first question of its first page on', () => {
  const { store } = startStore();
  store.addReducer('user', userFeature.reducer as never);
  const enter = (facilityId: string) => {
    const loginData = { facilityUser: { id: 'me', facilityId }, permissions: [], facilityList: [] } as never;
    store.dispatch(AuthenticationActions.authenticateFacilityChangeSuccess({ loginData }));
  };
  const set = (facilityId: string, value: string) => {
    const facilitySettings = [{ id: facilityId, facilityId, code: 'general.location.timezone', jsonValue: { value } }];
    store.dispatch(added('facilitySettings', facilitySettings));
  };
  const ft = TestBed.inject(FacilityTimeService);
  enter('f1');
  set('f1', 'America/Los_Angeles');
  TestBed.runInInjectionContext(followTimezone);
  expect(ft.timezone).toBe('America/Los_Angeles');
  enter('f2');
  // No setting of f2 is stored yet, so the settings map is empty and the subscriber returns before
  // it touches the zone.
  expect(ft.timezone).toBe('America/Los_Angeles');
  set('f2', 'America/Chicago');
  expect(ft.timezone).toBe('America/Chicago');
});
