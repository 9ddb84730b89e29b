import { TestBed } from '@angular/core/testing';
import { entitySelectors } from '../entities/slice';
import { startStore } from '../testing/store';
import { FacilityInitializationService } from './facility-initialization.service';
import { AuthenticationActions, userFeature } from './user.state';

it('what a facility answers is not seen in the next one', async () => {
  const { server, store, read } = startStore();
  store.addReducer('user', userFeature.reducer as never);
  const enter = (facilityId: string) => {
    const loginData = { facilityUser: { id: 'me', facilityId }, permissions: [], facilityList: [] } as never;
    store.dispatch(AuthenticationActions.authenticateFacilityChangeSuccess({ loginData }));
    return TestBed.inject(FacilityInitializationService).initialize();
  };
  const late = enter('f1');
  const present = enter('f2');
  const [first, second] = server.calls;
  await second!.answer({ rooms: [{ id: 'of f2' }] });
  await first!.answer({ rooms: [{ id: 'of f1' }] });
  await Promise.all([late, present]);
  expect(read(entitySelectors('rooms').selectIds)).toEqual(['of f2']);
});
