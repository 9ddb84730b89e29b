import type { Static, TSchema } from 'typebox';
import { Compile, Validator } from 'typebox/compile';
import { logger } from '../logging/logger';

/** Compiling costs far more than checking. So each schema is a constant that is compiled on first use. */
const validators = new WeakMap<TSchema, Validator>();

function validatorOf(schema: TSchema) {
  const validator = validators.get(schema) ?? Compile(schema);
  validators.set(schema, validator);
  return validator;
}

type Report = (message: string, payload: object) => void;

/** Returns the value if it matches its schema. Otherwise it reports the error and returns `undefined`. */
export function validate<T extends TSchema>(
  schema: T,
  value: unknown,
  context: object = {},
  report: Report = (message, payload) => logger.error(message, payload),
): Static<T> | undefined {
  try {
    const validator = validatorOf(schema);
    if (validator.Check(value)) return value as Static<T>;
    report('Value does not match schema', { ...context, errors: validator.Errors(value), value });
    return undefined;
  } catch (error) {
    if (!(error as { isLogged?: boolean }).isLogged) report('Error while validating value', { ...context, error });
    throw error;
  }
}

/** The same for what must not go on with a wrong value: logs and throws. */
export const assertValid = <T extends TSchema>(schema: T, value: unknown, context?: object) =>
  // a type assertion instead of `!` would make the compiler compare two huge types
  validate(schema, value, context, (message, payload) => logger.throw(message, payload))!;
