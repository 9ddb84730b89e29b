/*
 * Follows one browser from a staff page into the portal and back, and checks whom selectViewerId
 * names at each step.
 */
import { UserApiActions, userFeature } from '../../data/session/user.state';
import { startStore } from '../../data/testing/store';
import { DocumentsPortalActions, portalVisitorFeature, selectViewerId } from './portal-visitor';

it('in the portal the holder of the link is the viewer, whoever is signed in', async () => {
  const { server, store, read } = startStore();
  store.addReducer('user', userFeature.reducer);
  store.addReducer('portalVisitor', portalVisitorFeature.reducer);
  // Puts in a router reducer that returns a fixed state, so each call replaces the address that
  // selectViewerId looks at.
  const goTo = (url: string) => store.addReducer('router', () => ({ state: { url } }) as never);
  store.dispatch(UserApiActions.fetchUserSuccess({ user: { id: 'staff' } as any }));
  goTo('/documents/overview');
  expect(read(selectViewerId)).toBe('staff');

  goTo('/documents-portal/overview?token=t');
  store.dispatch(DocumentsPortalActions.fetchVisitor({ params: { query: { accessToken: 't' } } }));
  expect(read(selectViewerId), 'nobody, as long as the server has not said who it is').toBeUndefined();
  expect(server.last.params.query).toEqual({ accessToken: 't', $actions: [{ getUserOnly: true }] });
  await server.last.answer([{ id: 'visitor' }]);
  expect(read(selectViewerId)).toBe('visitor');
  // The visitor's id is still in its slice here; the address alone makes the selector turn back to
  // the staff user.
  goTo('/documents/overview');
  expect(read(selectViewerId)).toBe('staff');
});
