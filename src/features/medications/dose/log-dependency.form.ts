/*
 * Edits the rules of a dose that depends on a log: their conditions, actions and order. Choices
 * for fields, operators and values are derived from the current log type through `describe`. The
 * handlers build new values and pass them to `change`, which writes them into the form and marks
 * it as changed. Where a choice makes answers unfit, `emptied` gets the old and the new choice as
 * texts along with the empty values. `type` has to be set before the first change of log type,
 * because the form field has already moved on by then.
 */
import { Component, input, OnInit } from '@angular/core';
import { FieldTree, FormField } from '@angular/forms/signals';
import { MeasuredMedication } from '../../../core/doses/dose';
import { Measurement } from '../../../core/doses/reading';
import { getComparisonOperators } from '../../../core/helpers/compare-values';
import { lookups } from '../../../core/lookups/lookups';
import { LogTypeId } from '../../../core/logs/log-types';
import { LogDependencyDose } from '../../../core/schemas/dose.schema';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmNumberInput } from '../../../ui/controls/number-input';
import { VrmSelect } from '../../../ui/controls/select';
import { VrmToggleButtonComponent } from '../../../ui/controls/toggle-button';
import { emptied } from '../../../ui/forms/emptied';
import { moved, VrmMoveButtons } from '../../../ui/lists/move-buttons';
import { comparisonFieldsOf, emptyDose, newCondition, newRule } from './dose-validation';
import { drugOf } from './other-dose';
import { VrmDoseAmounts } from './dose-amounts';

type Rule = LogDependencyDose['rules'][number];
type Condition = Rule['conditions'][number];
type DoseTypeId = Rule['action']['doseTypeId'];

/** The rules that determine a dose from a log: when to give or hold the medication, and how much to give. */
@Component({
  selector: 'vrm-log-dependency-form',
  imports: [FormField, VrmDoseAmounts, VrmIcon, VrmMoveButtons, VrmNumberInput, VrmSelect, VrmToggleButtonComponent],
  templateUrl: './log-dependency.form.html',
  styleUrl: './log-dependency.form.css',
})
export class VrmLogDependencyFormComponent implements OnInit {
  readonly dose = input.required<FieldTree<LogDependencyDose>>();
  readonly measurementId = input<Measurement>();
  readonly medication = input.required<MeasuredMedication>();

  protected readonly logTypes = lookups.logDetails.filter((type) => type.isMedicationTaskDependency);
  protected readonly actions = [
    { id: 'give', name: 'Give' },
    { id: 'hold', name: 'Hold' },
  ];
  /**
   * A rule can't contain a dose that again depends on a log.
   */
  protected readonly doseTypes = lookups.doseTypes.filter(({ id }) => id !== 'log');

  /** The field has the new type before the conditions follow it. */
  private type!: LogTypeId;

  ngOnInit() {
    // A required input can't be read in the constructor or in a field initializer, so the first
    // type is taken here.
    this.type = this.dose().type().value();
  }

  protected fieldOptions() {
    return comparisonFieldsOf(this.dose().type().value()).map(({ field, label }) => ({ id: field, name: label }));
  }

  protected fieldOf(condition: FieldTree<Condition>) {
    return this.describe(condition().value().field);
  }

  protected operatorsOf(condition: FieldTree<Condition>) {
    // While no known field is chosen, no operators are passed on.
    return getComparisonOperators(...(this.fieldOf(condition)?.operators ?? [])).map(({ id, name, symbol }) => ({
      id,
      name: `${name} ( ${symbol} )`,
    }));
  }

  protected valuesOf(condition: FieldTree<Condition>) {
    const field = this.fieldOf(condition);
    // For a 'select' field, `options` is the name of a lookup list. Other fields give undefined,
    // as there is nothing to choose from.
    return field?.valueType === 'select' ? lookups[field.options] : undefined;
  }

  /** Removes conditions that the new log type has no field for. They would fail whenever the medication is given. */
  protected changeType(type: LogTypeId) {
    const known = comparisonFieldsOf(type).map(({ field }) => field);
    // The old type has to be read before the next line overwrites it, since the form field no
    // longer has it.
    const left = this.type;
    this.type = type;
    // A condition whose field also exists in the new type stays whole. In the others, what
    // `emptied` returns is spread last and so replaces field, operator and value.
    this.change(this.dose(), (dose) => ({
      type,
      rules: dose.rules.map((rule) => ({
        ...rule,
        conditions: rule.conditions.map((one) =>
          known.includes(one.field) ? one : { ...one, ...emptied(one, [left, type], newCondition()) },
        ),
      })),
    }));
  }

  /** Keeps operator and value if the new field can be compared in the same way. */
  protected changeField(condition: FieldTree<Condition>, name: string) {
    const field = this.describe(name);
    // '120' stays when the new field is a number, and 'abc' becomes null. An empty text stays as
    // well, because Number('') is 0. For a field of another kind the value is cleared.
    const stays = (value: unknown) => field?.valueType === 'number' && value !== null && !Number.isNaN(Number(value));
    // An operator that the new field doesn't offer becomes '='. An unknown field name has no
    // operators, so it ends with '=' and no value.
    this.change(condition, (one) => ({
      ...one,
      field: name,
      operator: field?.operators.some((operator) => operator === one.operator) ? one.operator : '=',
      value: stays(one.value) ? one.value : (null as never),
    }));
  }

  protected changeAction(rule: FieldTree<Rule>, type: 'give' | 'hold') {
    // A hold has neither dose type nor dose; both go with the old action, because the action is
    // replaced as a whole.
    const action = type === 'give' ? { type, doseTypeId: 'value' as const, dose: emptyDose('value') } : { type };
    // Here the choice is just 'give' or 'hold', so a range and a single value both count as
    // 'give'.
    this.act(rule, action as Rule['action'], (one) => one.type);
  }

  protected changeDoseType(rule: FieldTree<Rule>, doseTypeId: DoseTypeId) {
    const action = { type: 'give', doseTypeId, dose: emptyDose(doseTypeId) } as Rule['action'];
    // The dose type is part of the choice here, so 'give value' and 'give range' are told apart.
    this.act(rule, action, (one) => `${one.type} ${one.doseTypeId}`);
  }

  /** A dose comes back with its choice, if it still means the same. */
  private act(rule: FieldTree<Rule>, action: Rule['action'], choiceOf: (action: Rule['action']) => string) {
    // Unit and drug are part of the text. A dose entered for one strength therefore has another
    // key than the same choice after the strength was changed, and doesn't match it.
    const kindOf = (one: Rule['action']) => `${choiceOf(one)} ${this.measurementId()} ${drugOf(this.medication())}`;
    // `emptied` gets the whole rule, not just its action, and its result is spread over that rule,
    // so the id and the conditions stay.
    this.change(rule, (one) => ({ ...one, ...emptied(one, [kindOf(one.action), kindOf(action)], { action }) }));
  }

  protected add(to: FieldTree<Rule[]> | FieldTree<Condition[]>, what: 'rule' | 'condition') {
    this.change<unknown[]>(to as never, (all) => [...all, what === 'rule' ? newRule() : newCondition()]);
  }

  protected remove(from: FieldTree<Rule[]> | FieldTree<Condition[]>, at: number) {
    // Goes by position, because new conditions have equal contents and no id.
    this.change<unknown[]>(from as never, (all) => all.filter((_, other) => other !== at));
  }

  protected move({ from, to }: { from: number; to: number }) {
    this.change(this.dose(), (dose) => ({ ...dose, rules: moved(dose.rules, from, to) }));
  }

  private describe(name: string | null) {
    // Gives undefined for null and for a field that belongs to another log type; the callers
    // handle both.
    return comparisonFieldsOf(this.dose().type().value()).find(({ field }) => field === name);
  }

  /**
   * The handlers above write through here, because updating a value from code doesn't mark the
   * field as changed. `to` has to return a new value instead of altering the one it gets, or the
   * signal wouldn't notice the change.
   */
  private change<T>(tree: FieldTree<T>, to: (value: T) => T) {
    const state = (tree as unknown as () => { value: { update(to: (value: T) => T): void }; markAsDirty(): void })();
    state.value.update(to);
    state.markAsDirty();
  }
}
