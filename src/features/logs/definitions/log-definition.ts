import type { Type as Component } from '@angular/core';
import type { LogTypeId } from '../../../core/logs/log-types';
import type { FacilityTime } from '../../../core/time/facility-time';
import type { RecordOf } from '../../../data/entities/records';
import type { TableOf } from '../../../store/logs/log-events';
import type { LogVM } from '../../../store/logs/log-selectors';
import type { FieldsOf, LayoutItem } from '../../../ui/forms/fields';
import type { BodyCheckForm } from './body-check';
import type { Fact } from './facts';
import type { Figure } from './figures';
import type { SeizureForm } from './seizure';

export type LogOf<Type extends LogTypeId> = RecordOf<TableOf<Type>>;

/** What the form of a type holds, where that is not the record. */
interface FormRecords {
  bodyCheck: BodyCheckForm;
  seizure: SeizureForm;
}
export type FormOf<Type extends LogTypeId> = Type extends keyof FormRecords ? FormRecords[Type] : LogOf<Type>;
export type LogFields<T> = FieldsOf<T> | readonly (FieldsOf<T> | LayoutItem<T>)[];

/** All that sets one type of log apart. Its forms, cards, histories, figures and reports follow from it. */
export interface LogDefinition<Type extends LogTypeId> {
  /** What its form is called, where that is not the type's name: "Record Note". */
  formName?: string;
  /**
   * What the form asks, before the notes, the time and who recorded it; a field of one of these names takes its place. A
   * function may inject what it needs, and is told for whom the log is.
   */
  fields?: LogFields<FormOf<Type>> | ((residentId: () => string) => LogFields<FormOf<Type>>);
  /** A form of its own, in place of the fields. */
  form?: () => Promise<Component<unknown>>;
  /** What the form shows of a stored log, and what it saves, where its fields are not those of the record. */
  toForm?(log: LogVM<Type>): FormOf<Type>;
  fromForm?(values: Partial<FormOf<Type>>): object;

  /** What a log says: in a row of its history, and wherever else it has no words of its own. */
  reads(log: LogVM<Type>): Fact[];
  onCard?(log: LogVM<Type>): Fact[];

  /** The numbers of some days beside that of the logs, which come newest first. */
  figures?(logs: readonly LogVM<Type>[], ft: FacilityTime): Figure[];

  /** Shows for one task only that it was recorded for it: for the dose, where there are both. */
  marksOneTask?: true;
  /** What a tap on a row does, where it does not open the form. */
  row?: 'still' | 'expands';
  /** A modal that a tap on a row opens instead. It gets the log. */
  details?: () => Promise<Component<unknown>>;
  /** To which moment a log belongs, where that is not when it was recorded. */
  at?(log: LogVM<Type>): string;
  /** What is asked before a log is deleted, beyond the usual. */
  removal?(log: LogVM<Type>): string;
}
