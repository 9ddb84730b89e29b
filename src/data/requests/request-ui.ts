import { RequestParams } from './requests';

/** Shows what happens to requests. Provided by `ui/`. */
export abstract class RequestUi {
  /**
   * Shows an indicator and returns a function that closes it. Calling that twice does no harm. With `cancel`, the user
   * doesn't have to wait for the end.
   */
  abstract busy(loading: NonNullable<RequestParams['loading']>, cancel?: () => void): () => void;
  abstract succeeded(message: string): void;
  /** For screen readers only: others see it. */
  abstract announce(message: string): void;
  /** Resolves when the user has closed the message. */
  abstract failed(error: unknown, texts: { title?: string; message?: string }): Promise<void>;
  /** Asks before the end of the session loses something that was entered. */
  abstract mayLeave(left: 'app'): Promise<boolean>;
  /** Remembers the current page. Returns a function that tells whether the user is still there. */
  abstract here(): () => boolean;
  /** Asks whether to send a file again. Without a reason why it was not saved, it may have been saved. */
  abstract mayRepeat(reason?: string): Promise<boolean>;
  /**
   * Asks about something unusual before the server saves it: one question with all reasons. With `advice`, it is seldom
   * meant.
   */
  abstract isMeant(reasons: readonly string[], advice?: readonly string[]): Promise<boolean>;
  abstract goTo(redirect: NonNullable<RequestParams['redirect']>): void;
}
