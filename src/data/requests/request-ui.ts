import { RequestParams } from './requests';

/** What a request shows on the screen. The interface kit provides it. */
export abstract class RequestUi {
  /** Shows an indicator and returns what closes exactly this one; closing twice does no harm. */
  abstract busy(loading: NonNullable<RequestParams['loading']>): () => void;
  abstract succeeded(message: string): void;
  /** Resolves when the user has read of it: whoever has something to do after a failure can wait. */
  abstract failed(error: unknown, texts: { title?: string; message?: string }): Promise<void>;
  /** A message with one button. Resolves when it is closed. */
  abstract told(message: string, title: string): Promise<void>;
  abstract goTo(redirect: NonNullable<RequestParams['redirect']>): void;
}
