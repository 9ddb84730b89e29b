import type { LogTypeId } from '../../../core/logs/log-types';
import type { FacilityTime } from '../../../core/time/facility-time';
import type { RecordOf } from '../../../data/entities/records';
import type { TableOf } from '../../../store/logs/log-events';
import type { LogVM } from '../../../store/logs/log-selectors';
import type { FieldsOf, LayoutItem } from '../../../ui/forms/fields';
import type { LazyComponent } from '../../../ui/overlay/options';
import type { BodyCheckForm } from './body-check';
import type { Fact } from './facts';
import type { Figure } from './figures';
import type { SeizureForm } from './seizure';

export type LogOf<Type extends LogTypeId> = RecordOf<TableOf<Type>>;

/** The values of forms whose fields differ from the record. */
interface FormRecords {
  bodyCheck: BodyCheckForm;
  seizure: SeizureForm;
}
export type FormOf<Type extends LogTypeId> = Type extends keyof FormRecords ? FormRecords[Type] : LogOf<Type>;
export type LogFields<T> = FieldsOf<T> | readonly (FieldsOf<T> | LayoutItem<T>)[];

interface Task {
  id: string;
  scheduledFor: string;
}

/** What the form of a log is opened with. */
export interface LogFormInputs<Type extends LogTypeId = LogTypeId> {
  residentId?: string;
  /** The log to edit. Without it, a new one is recorded. */
  log?: LogOf<Type>;
  /** The task that the log is recorded for. */
  careTask?: Task;
  medicationTask?: Task;
  prn?: { id: string };
  /** The initial time of a new log. Defaults to now. */
  defaultTimestamp?: 'now' | 'scheduledFor';
}

/** What is special about a type of log. Its form, cards, history, figures and reports follow from this. */
export interface LogDefinition<Type extends LogTypeId> {
  /** For the title of its form, if it differs from the name of the type: "Record Note". */
  formName?: string;
  /**
   * The fields of its form. Notes, time and author follow; a field of the same name replaces them. A function can inject
   * what it needs, and gets the id of the resident and the log that is corrected.
   */
  fields?:
    | LogFields<FormOf<Type>>
    | ((residentId: () => string, stored: () => FormOf<Type> | undefined) => LogFields<FormOf<Type>>);
  /** A separate form, instead of the fields. */
  form?: LazyComponent;
  /** Convert a stored log for the form, and the form's values for the server. */
  toForm?(log: LogVM<Type>): FormOf<Type>;
  fromForm?(values: Partial<FormOf<Type>>): object;

  /** The text of a log in its history. Cards and prints use it as well, unless they have their own. */
  reads(log: LogVM<Type>): Fact[];
  onCard?(log: LogVM<Type>): Fact[];

  /** The figures of several days, besides the number of logs. The logs are sorted, newest first. */
  figures?(logs: readonly LogVM<Type>[], ft: FacilityTime): Figure[];

  /** If a log belongs to a dose and a care task, only the dose is marked. */
  marksOneTask?: true;
  /** What a tap on a row does instead of opening the form: nothing (`still`), or show details below it (`expands`). */
  row?: 'still' | 'expands';
  /** A modal that a tap on a row opens instead of the form. Its input is the log. */
  details?: LazyComponent;
  /** When it happened, if that is not `recordAt`. */
  at?(log: LogVM<Type>): string;
  /** The menu's word for "Edit", if more than this log is edited. */
  editLabel?: string;
  /** A warning before a log is deleted. */
  removal?(log: LogVM<Type>): string;
}
