import { Injectable, signal } from '@angular/core';

/** The message on the sign-in page if the user was sent there, for example because the session has ended. */
@Injectable({ providedIn: 'root' })
export class SignInNotice {
  readonly text = signal('');
  /** The requested page, if the session is still valid and only the server could not be reached. */
  readonly wanted = signal('');
}
