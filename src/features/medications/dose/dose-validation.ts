import { applyEach, applyWhenValue, FieldContext, SchemaPath, SchemaPathTree, validate } from '@angular/forms/signals';
import { v4 as uuid } from 'uuid';
import { AmountContext } from '../../../core/doses/amounts';
import { checkAmount, isNothing } from '../../../core/doses/checks';
import {
  DoseHolder,
  isLogDependencyDose,
  isOptionsDose,
  isRangeDose,
  isValueDose,
  MeasuredMedication,
} from '../../../core/doses/dose';
import { identified } from '../../../core/helpers/merged';
import { LookupId } from '../../../core/lookups/lookups';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { ConcreteDose, Dose, LogDependencyDose } from '../../../core/schemas/dose.schema';
import { applyValidation, complaint } from '../../../ui/forms/validation';
import { fields, custom } from '../../../ui/forms/fields';
import { medicationStrength, minDose } from '../../../ui/forms/rules';

type Condition = LogDependencyDose['rules'][number]['conditions'][number];

const amount = custom('Amount', { required: true, rule: medicationStrength });
const answer = custom('Answer', { required: true });
const ofValue = fields<{ value: string }>({ value: amount });
const ofRange = fields<{ min: string; max: string }>({
  min: amount,
  // both ends have the same measurement, so any one will do to compare them
  max: custom('Amount', { required: true, rule: [medicationStrength, (max, { min }) => minDose(min, 'mg')(max, {})] }),
});
const ofCondition = fields<Condition>({ field: answer, operator: answer, value: answer });

/** Reads the medication and the unit of the dose, which decide what an amount may look like. */
type ContextOf = (context: FieldContext<unknown>) => AmountContext;

function checkConcreteDose(path: SchemaPathTree<ConcreteDose>, contextOf: ContextOf, ofNothing = '') {
  const checkOne = (amountPath: SchemaPath<string>) =>
    validate(amountPath, (context) =>
      problem((isNothing(context.value()) && ofNothing) || checkAmount(context.value(), contextOf(context))),
    );
  applyWhenValue(path, isValueDose, (value) => {
    applyValidation(ofValue, value);
    checkOne(value.value);
  });
  applyWhenValue(path, isRangeDose, (range) => {
    applyValidation(ofRange, range);
    checkOne(range.min);
    checkOne(range.max);
  });
  applyWhenValue(path, isOptionsDose, (options) =>
    applyEach(options, (option) => {
      validate(option, ({ value }) => problem(complaint(amount, value(), {})));
      checkOne(option);
    }),
  );
}

const problem = (message: string | undefined) => (message ? { kind: 'complaint', message } : null);

/** The fields of a log type that rules can check. */
export const comparisonFieldsOf = (type: LogTypeId | null | undefined) =>
  (type && logDetails[type].comparisonFields) || [];

const checkLogDependency = (log: SchemaPathTree<LogDependencyDose>, contextOf: ContextOf) => {
  applyValidation(fields<LogDependencyDose>({ type: answer }), log);
  applyEach(log.rules, ({ conditions, action }) => {
    applyEach(conditions, (condition) => {
      applyValidation(ofCondition, condition);
      validate(condition.field, ({ value, valueOf }) => {
        const isKnown = comparisonFieldsOf(valueOf(log.type)).some(({ field }) => field === value());
        return problem(value() && !isKnown ? 'Not available for this type of log' : undefined);
      });
    });
    checkConcreteDose(action.dose as never, contextOf, 'For no dose, choose the action "Hold"');
  });
};

/**
 * Every amount must be readable for the medication, and the rules for a log must be complete. `medication` is the one in
 * the form; `undefined` until the form is drawn.
 */
export const checkDose =
  (medication: () => MeasuredMedication | undefined) =>
  (path: SchemaPathTree<Dose>, recordIn: (context: FieldContext<unknown>) => DoseHolder) => {
    const contextOf: ContextOf = (context) => ({
      medication: medication() ?? {},
      doseMeasurementId: recordIn(context).doseMeasurementId,
    });
    checkConcreteDose(path as never, contextOf);
    applyWhenValue(path, isLogDependencyDose, (log) => checkLogDependency(log as never, contextOf));
  };

/** A new rule: no condition, and "give" as its action. */
export const newCondition = () => ({ field: null, operator: null, value: null }) as unknown as Condition;
export const newRule = (): LogDependencyDose['rules'][number] => ({
  id: uuid(),
  conditions: [newCondition()],
  action: { type: 'give', doseTypeId: 'value', dose: { value: '' } },
});

/** Something with a dose, whose rules have ids. */
export function withRuleIds<T extends { dose?: Dose | null }>(holder: T): T {
  const { dose } = holder;
  if (!isLogDependencyDose(dose)) return holder;
  return { ...holder, dose: { ...dose, rules: [...identified(dose.rules)] } };
}

const EMPTY = {
  value: (): Dose => ({ value: '' }),
  range: (): Dose => ({ min: '', max: '' }),
  option: (): Dose => [''],
  log: (): Dose => ({ type: 'bp', rules: [newRule()] }),
};
/** An empty dose. Amounts of another dose type don't fit and are dropped. */
export const emptyDose = (type: LookupId<'doseTypes'> | null | undefined): Dose => EMPTY[type ?? 'value']();
