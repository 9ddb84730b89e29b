import { signal } from '@angular/core';
import { logger } from '../../core/logging/logger';
import { classOf, type ServerError } from '../../data/server/service';

export interface FailureTexts {
  title?: string;
  message?: string;
}

/** An error as the user reads it. */
export class Failure {
  readonly title: string;
  readonly message: string;
  /** The message says all there is to know, such as who was faster. Support could not help. */
  readonly isExplained: boolean;
  readonly data: Record<string, any>;
  readonly at = new Date();
  /** Requests that failed with the same message are reported together. */
  readonly errors;
  read!: Promise<void>;

  constructor(error: unknown, { title, message }: FailureTexts) {
    const { code, message: reason = '', data } = (error ?? {}) as Partial<ServerError>;
    this.title = code === 403 ? 'You don’t have permission' : title || 'Error';
    this.message = message ?? reason;
    this.isExplained = ['conflict', 'not-found', 'too-many-requests'].includes(classOf(error) ?? '');
    this.data = data ?? {};
    this.errors = signal([error]);
  }

  isLike({ title, message }: Failure) {
    return title === this.title && message === this.message;
  }
}

/** Shows failures one after the other, and none of them twice. */
export class Failures {
  private untold: Failure[] = [];
  private last = Promise.resolve();

  constructor(private readonly show: (failure: Failure) => Promise<unknown>) {}

  /** Resolves when the user has closed the message. */
  tell(error: unknown, texts: FailureTexts) {
    logger.error('Error:', { error });
    const failure = new Failure(error, texts);
    const same = this.untold.find((other) => other.isLike(failure));
    if (same) {
      same.errors.update((errors) => (errors.includes(error) ? errors : [...errors, error]));
      return same.read;
    }
    this.untold.push(failure);
    this.last = failure.read = this.last.then(async () => {
      try {
        await this.show(failure);
      } catch (problem) {
        logger.error('Error showing error alert', { error: problem });
      }
      this.untold = this.untold.filter((other) => other !== failure);
    });
    return failure.read;
  }
}
