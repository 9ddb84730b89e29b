/** Thrown when a submitted form is invalid. Its message is shown to the user. */
export class ValidationError extends Error {
  override readonly name = 'ValidationError';

  constructor(message?: string) {
    super(message || 'Validation error');
  }
}
