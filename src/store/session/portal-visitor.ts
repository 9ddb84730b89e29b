import { inject } from '@angular/core';
import { Actions, ofType } from '@ngrx/effects';
import { Store } from '@ngrx/store';
import { filter, switchMap } from 'rxjs';
import { ServiceClient } from '../../data/server/service';
import { User, UserApiActions, UserSelectors } from '../../data/session/user.state';
import { DocumentsPortalFormShellPageActions, DocumentsPortalOverviewPageActions } from '../documents/documents';

/**
 * Who comes with a link has a token and no session. The documents then say whom they wait for, so somebody has to find
 * out who this is. Whoever is signed in stays who they are.
 */
export function recognisePortalVisitor() {
  const store = inject(Store);
  const forms = inject(ServiceClient).service('forms');
  const user = store.selectSignal(UserSelectors.selectUser);

  const whoIs = async (accessToken: unknown, userAction: string) => {
    try {
      const found = await forms.find({ query: { accessToken, $actions: [{ getUserOnly: true }] }, userAction });
      return UserApiActions.fetchUserSuccess({ user: (found as User[])[0]! });
    } catch (error) {
      return UserApiActions.fetchUserFail({ error });
    }
  };
  inject(Actions)
    .pipe(
      ofType(DocumentsPortalOverviewPageActions.loadDocuments, DocumentsPortalFormShellPageActions.fetchDocument),
      filter(({ params }) => !user() && !!params.query?.['accessToken']),
      switchMap(({ type, params }) => whoIs(params.query!['accessToken'], type)),
      filter(() => !user()),
    )
    .subscribe((action) => store.dispatch(action));
}
