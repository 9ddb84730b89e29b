/** A form was submitted with answers that do not hold. Its message is for the user. */
export class ValidationError extends Error {
  override readonly name = 'ValidationError';

  constructor(message?: string) {
    super(message || 'Validation error');
  }
}
