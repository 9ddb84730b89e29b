/*
 * Checks what `initialize` does to the store when replies arrive late or lack records that the
 * store still holds. `start` wires a fake server and the user reducer together, and its `enter`
 * signs in to a facility before it loads. The tests then answer the recorded calls in the order
 * they choose.
 */
import { TestBed } from '@angular/core/testing';
import { entitySelectors } from '../entities/slice';
import { startStore } from '../testing/store';
import { FacilityInitializationService } from './facility-initialization.service';
import { AuthenticationActions, userFeature } from './user.state';

function start() {
  const { server, store, read } = startStore();
  store.addReducer('user', userFeature.reducer as never);
  const enter = (facilityId: string) => {
    const loginData = { facilityUser: { id: 'me', facilityId }, permissions: [], facilityList: [] } as never;
    // This must come before `initialize`, which reads the facility from the session when it starts
    // and compares it again after the reply.
    store.dispatch(AuthenticationActions.authenticateFacilityChangeSuccess({ loginData }));
    return TestBed.inject(FacilityInitializationService).initialize();
  };
  return { server, read, enter };
}

it('what a facility answers is not seen in the next one', async () => {
  const { server, read, enter } = start();
  // Not awaited, so both requests are open at once and the session is already at f2 when f1
  // answers.
  const late = enter('f1');
  const present = enter('f2');
  const [first, second] = server.calls;
  await second!.answer({ rooms: [{ id: 'of f2' }] });
  await first!.answer({ rooms: [{ id: 'of f1' }] });
  await Promise.all([late, present]);
  expect(read(entitySelectors('rooms').selectIds)).toEqual(['of f2']);
});

it('news that was settled during a lost connection does not come back', async () => {
  const { server, read, enter } = start();
  const mine = { facilityUserId: 'me', facilityId: 'f1' };
  const announcements = ['confirmed', 'confirmed elsewhere', 'new'].map((id) => ({ id, createdBy: 'author' }));
  const acknowledgements = announcements.map(({ id }) => ({ id, announcementId: id, isRead: false, ...mine }));
  // Belongs to another user, so its absence from the second reply proves nothing and it must stay.
  const others = { id: 'of a colleague', announcementId: 'new', facilityUserId: 'colleague', isRead: false };
  const notifications = ['archived elsewhere', 'open'].map((id) => ({ id, status: 'read', ...mine }));
  const entered = enter('f1');
  await server.last.answer({
    announcements,
    acknowledgements: [{ ...acknowledgements[0], isRead: true }, ...acknowledgements.slice(1), others],
    notifications,
  });
  await entered;
  // The same facility again, without clearing the store, so the second reply meets the records of
  // the first.
  const back = enter('f1');
  await server.last.answer({
    announcements: announcements.slice(2),
    acknowledgements: acknowledgements.slice(2),
    notifications: notifications.slice(1),
  });
  await back;

  // Announcements aren't among the types whose reply is complete, so the two that the second reply
  // lacks stay.
  expect(read(entitySelectors('announcements').selectIds)).toHaveLength(3);
  // 'confirmed' is already read and so outside the `isRead: false` selection. 'confirmed
  // elsewhere' is unread here but absent from the reply, so it goes.
  expect(read(entitySelectors('acknowledgements').selectIds)).toEqual(['confirmed', 'new', 'of a colleague']);
  expect(read(entitySelectors('notifications').selectIds)).toEqual(['open']);
});
