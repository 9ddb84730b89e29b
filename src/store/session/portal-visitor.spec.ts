import { TestBed } from '@angular/core/testing';
import { Query } from '../../data/server/service';
import { userFeature, UserSelectors } from '../../data/session/user.state';
import { startStore } from '../../data/testing/store';
import { DocumentsPortalOverviewPageActions } from '../documents/documents';
import { recognisePortalVisitor } from './portal-visitor';

it('who comes with a link is known by its token, and asked for once', async () => {
  const { server, store, read } = startStore();
  store.addReducer('user', userFeature.reducer as never);
  TestBed.runInInjectionContext(recognisePortalVisitor);
  const open = (query: Query) =>
    store.dispatch(DocumentsPortalOverviewPageActions.loadDocuments({ params: { query } }));

  const questions = () => server.calls.filter(({ params }) => params.query?.$actions);

  open({});
  expect(questions()).toEqual([]);
  open({ accessToken: 't' });
  const [question] = questions();
  expect([question!.path, question!.params.query]).toEqual([
    'forms',
    { accessToken: 't', $actions: [{ getUserOnly: true }] },
  ]);
  await question!.answer([{ id: 'u1', firstName: 'Ann' }]);
  expect([read(UserSelectors.selectUserId), read(UserSelectors.selectIsAuthenticated)]).toEqual(['u1', false]);
  open({ accessToken: 't' });
  expect(questions()).toHaveLength(1);
});
