import { ErrorHandler, inject, Injectable } from '@angular/core';
import { ErrorReports } from '../outside/error-reports';
import { settings } from '../settings';
import { logger } from './logger';
import { getSavedConsole } from './saved-console';

interface Caught {
  isLogged?: boolean;
  cause?: Caught;
}

/** An error and the errors that caused it. */
function* chainOf(error: Caught | undefined) {
  const seen = new Set<unknown>();
  for (; error && !seen.has(error); error = error.cause) {
    seen.add(error);
    yield error;
  }
}

/** Receives every error that nobody caught. */
@Injectable()
export class GlobalErrorHandler implements ErrorHandler {
  private readonly reports = inject(ErrorReports);

  handleError(error: unknown) {
    const [, ...causes] = chainOf(error as Caught);
    const isLogged = [error as Caught | undefined, ...causes].some((each) => each?.isLogged);
    // during development the console gets the error itself, whose stack links to our sources
    const noConsole = settings.environment === 'develop';
    if (noConsole) getSavedConsole('error')(error);
    if (!isLogged) logger.error('ErrorHandler caught an error', { error, originalError: causes.at(-1) }, { noConsole });
    this.reports.capture(error);
  }
}
