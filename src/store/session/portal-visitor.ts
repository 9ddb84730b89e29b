import { createAction, createFeature, createReducer, createSelector, on, props } from '@ngrx/store';
import { ask, pageEvents } from '../../data/requests/page-events';
import { RouterSelectors } from '../../data/session/router.state';
import { User, UserSelectors } from '../../data/session/user.state';

const visitorRecognized = createAction('[Documents Portal] Visitor Recognized', props<{ userId: string }>());

/** The visitor has no session, but a link with a token. */
export const DocumentsPortalActions = pageEvents('Documents Portal', {
  'Fetch Visitor': ask.get('documents', {
    detached: true,
    call: (client, { params }, sent) =>
      client.service('forms').find({ ...sent, query: { ...params.query, $actions: [{ getUserOnly: true }] } }),
    replyActions: ([visitor]: User[]) => visitorRecognized({ userId: visitor!.id }),
  }),
});

export const portalVisitorFeature = createFeature({
  name: 'portalVisitor',
  reducer: createReducer(
    { userId: undefined as string | undefined },
    // another link can belong to another person
    on(DocumentsPortalActions.fetchVisitor, () => ({ userId: undefined })),
    on(visitorRecognized, (_, { userId }) => ({ userId })),
  ),
});

const selectIsPortal = createSelector(
  RouterSelectors.selectRoute,
  (route) => !!route?.url.startsWith('/documents-portal'),
);

/** The person who views documents: in the portal the visitor, even if a member of staff is signed in on this device. */
export const selectViewerId = createSelector(
  selectIsPortal,
  portalVisitorFeature.selectUserId,
  UserSelectors.selectUserId,
  (isPortal, visitorId, userId) => (isPortal ? visitorId : userId),
);
