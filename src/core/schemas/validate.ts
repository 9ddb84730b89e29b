import type { Static, TSchema } from 'typebox';
import { Compile, Validator } from 'typebox/compile';
import { logger } from '../logging/logger';

/** Compiling costs far more than checking: each schema is made once, as a constant, and compiled when first needed. */
const validators = new WeakMap<TSchema, Validator>();

function validatorOf(schema: TSchema) {
  const validator = validators.get(schema) ?? Compile(schema);
  validators.set(schema, validator);
  return validator;
}

type Report = (message: string, payload: object) => void;

/** The value, if it matches its schema. If not, that is reported and there is nothing to go on with. */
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

/** The value, which matches its schema; otherwise it is logged and thrown. */
export const assertValid = <T extends TSchema>(schema: T, value: unknown, context?: object) =>
  // an assertion in place of `!` has the compiler compare two types of a million parts
  validate(schema, value, context, (message, payload) => logger.throw(message, payload))!;
