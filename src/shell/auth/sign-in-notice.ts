import { Injectable, signal } from '@angular/core';

/** Why someone has to sign in who did not ask for it, such as a session that has ended. The sign-in page shows it. */
@Injectable({ providedIn: 'root' })
export class SignInNotice {
  readonly text = signal('');
  /** The page that was asked for, if its session still holds and only the server could not be reached. */
  readonly wanted = signal('');
}
