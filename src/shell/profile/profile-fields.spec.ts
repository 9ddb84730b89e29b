/*
 * Checks how edits to the user's name are saved field by field while replies are late, stale or
 * failed. Each change types and saves like a user leaving a field, and requests stay open until
 * the test answers them, which lets edits and replies overlap.
 */
import { TestBed } from '@angular/core/testing';
import { settled } from '../../data/testing/fake-server';
import { startStore } from '../../data/testing/store';
import { AuthenticationActions, LoginData, userFeature } from '../../data/session/user.state';
import { ProfileFields } from './profile-fields';

function start() {
  const { screen, server, store } = startStore();
  store.addReducer('user', userFeature.reducer);
  const user = { id: 'u1', email: 'dana@example.org', firstName: 'Dana', middleName: null, lastName: 'Whitlock' };
  const loginData = { user, facilityUser: { id: 'f1' }, permissions: [] } as unknown as LoginData;
  store.dispatch(AuthenticationActions.loginSuccess({ loginData }));
  // The class injects the store as it is created, so it needs an injection context.
  const fields = TestBed.runInInjectionContext(() => new ProfileFields());
  const change = async (field: 'firstName' | 'middleName' | 'lastName', value: string) => {
    fields.type(field, value);
    fields.save(field);
    await settled();
  };
  const name = () => [fields.values().firstName, fields.values().middleName, fields.values().lastName];
  return { change, fields, name, screen, sent: () => server.calls.map(({ data }) => data), server };
}

it('saves each changed field, however quickly they follow each other', async () => {
  const { change, fields, name, sent, server } = start();
  // None of these three is sent: the first equals the stored name, an empty middle name equals
  // null, and a first name of blanks is not allowed.
  await change('firstName', 'Dana');
  await change('middleName', '');
  await change('firstName', '  ');
  expect(sent()).toEqual([]);
  await change('firstName', 'Dan ');
  await change('lastName', 'White');
  // Compared with the value last sent, not with the stored one, so going back to the old name is a
  // third request.
  await change('firstName', 'Dana'); // changed back before the first reply
  expect(sent()).toEqual([{ firstName: 'Dan' }, { lastName: 'White' }, { firstName: 'Dana' }]);

  // Typed but not saved, so no reply may overwrite it.
  fields.type('middleName', 'Jo');
  const [first, second, third] = server.calls;
  // This reply still has the old last name and a first name that has since changed again. Both
  // fields keep the user's text, because later requests for them are open.
  await first!.answer({ id: 'u1', firstName: 'Dan', lastName: 'Whitlock' });
  expect(name()).toEqual(['Dana', 'Jo', 'White']);
  await second!.answer({ id: 'u1', lastName: 'White' });
  await third!.answer({ id: 'u1', firstName: 'Dana' });
  expect([name(), fields.state()]).toEqual([['Dana', 'Jo', 'White'], 'Saved']);
});

it('says that a change was not saved, and shows what is stored', async () => {
  const { change, fields, name, screen, server } = start();
  await change('firstName', 'Dan');
  await change('lastName', 'White');
  // Typed after "White" was sent, so the failure of that request must not remove it. The first
  // name has no newer text and returns to the stored one.
  fields.type('lastName', 'Whit');
  for (const call of server.calls) await call.fail({ className: 'forbidden', message: 'No' });
  expect([name(), fields.state()]).toEqual([['Dana', null, 'Whit'], 'Not saved']);
  // Each failure also loads the user again, but with messages skipped, so only the two changes are
  // reported.
  expect(screen.shown).toEqual(Array(2).fill('failed: Your change was not saved: No'));
});
