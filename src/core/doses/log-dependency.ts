import type { ConcreteDose, LogDependencyDose } from '../schemas/dose.schema';
import { compareValues, symbolOf } from '../helpers/compare-values';
import { logger } from '../logging/logger';
import { logDetails } from '../logs/log-types';

type LogRule = LogDependencyDose['rules'][number];

/** The recorded log that a dose depends on. */
export type DecidingLog = object;

/** Throws if the condition can't be checked for this log, because a dose must never follow from an unchecked rule. */
export function holds({ field, operator, value }: LogRule['conditions'][number], log: DecidingLog): boolean {
  if (!field) throw new Error('property "field" must have a truthy value');
  if (value === null || value === undefined) throw new Error('property "value" must have a truthy value');
  const logged = (log as Record<string, unknown>)[field];
  const type = typeof logged;
  if (type !== 'number' && type !== 'string' && type !== 'boolean')
    throw new Error(`Log field value is of type ${type} which is not supported`);
  if (type !== 'number' && /[<>≤≥]/.test(operator))
    throw new Error(`Log field value is of type ${type} which can only be used with the following operators: =, !=`);
  // numbers that were typed are stored as text, and "=" would never match them
  const isNumber = type === 'number' && typeof value === 'string' && value.trim();
  return compareValues(logged, operator || '=', isNumber ? Number(value) : value);
}

/** The first rule whose conditions all hold for the log. A rule without conditions always matches. */
export function getValidRule({ rules }: LogDependencyDose, log: DecidingLog): LogRule | undefined {
  const rule = rules.find(({ conditions }) => conditions.every((condition) => holds(condition, log)));
  if (!rule)
    logger.warn(
      'Could not match a log dependency rule. This will happen if the rules in the medication form are configured ' +
        'incorrectly. e.g. A rule exists to hold, but not to give.',
      { rules, log },
    );
  return rule;
}

/** The action that the rules require for this log. */
export function getValidAction(dependency: LogDependencyDose, log: DecidingLog) {
  return getValidRule(dependency, log)?.action;
}

/** Every condition of a rule as text: "Systolic >= 160". Notes have the operators as they are stored, other texts "≥". */
function conditionsOf({ conditions }: LogRule, { type }: LogDependencyDose, sign = (operator: string) => operator) {
  const { comparisonFields } = logDetails[type];
  const labelOf = (field: string) => comparisonFields?.find((known) => known.field === field)?.label ?? field;
  return conditions.map(({ field, operator, value }) => `${labelOf(field)} ${sign(operator || '=')} ${value}`);
}

/** "hold if Level < 100", "12 units to 16 units if Level > 250", "otherwise 10 units": the first rule that applies counts. */
export const ruleTexts = (dependency: LogDependencyDose, textOf: (dose: ConcreteDose) => string): string[] =>
  dependency.rules.map((rule) => {
    const { type, dose } = rule.action;
    const text = type === 'hold' || !dose ? 'hold' : textOf(dose);
    const conditions = conditionsOf(rule, dependency, symbolOf).join(' and ');
    return conditions ? `${text} if ${conditions}` : `otherwise ${text}`;
  });

/** Explains why a dose is held: "Blood Pressure Log: Systolic > 160, Pulse < 50". */
export function generateOmitNotes(dependency: LogDependencyDose, log: DecidingLog): string {
  const rule = getValidRule(dependency, log);
  const reasons = rule ? conditionsOf(rule, dependency) : [];
  return reasons.length ? `${logDetails[dependency.type].name} Log: ${reasons.join(', ')}` : '';
}
