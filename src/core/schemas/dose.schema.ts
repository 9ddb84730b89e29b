import type { Static } from 'typebox';
import { COMPARISON_OPERATORS } from '../helpers/compare-values';
import { IdOf } from './lookup.schema';
import {
  Array,
  Boolean,
  Enum,
  Number,
  Optional,
  OptionalNullable,
  StrictObject,
  String,
  Union,
} from './schema-builder';

/* Amounts are texts, so that a prescription stays as it was written: "0.50", "5/325". */
export const ValueDoseSchema = StrictObject({ value: String() });
export const RangeDoseSchema = StrictObject({ min: String(), max: String() });
export const OptionsDoseSchema = Array(String());
const ConcreteDoseSchema = Union([ValueDoseSchema, RangeDoseSchema, OptionsDoseSchema]);

/** A dose that depends on a log: the first rule whose conditions all hold determines it. */
export const LogDependencyDoseSchema = StrictObject({
  type: IdOf('logDetails'),
  rules: Array(
    StrictObject({
      /** By these, the changes of two people are merged. Rules from before they had ids go by their place. */
      id: Optional(String()),
      conditions: Array(
        StrictObject({
          field: String(),
          operator: Enum(COMPARISON_OPERATORS),
          value: Union([String(), Number(), Boolean()]),
        }),
      ),
      /** Holding a medication needs no dose. */
      action: StrictObject({
        type: Enum(['give', 'hold']),
        doseTypeId: OptionalNullable(IdOf('doseTypes')),
        dose: OptionalNullable(ConcreteDoseSchema),
      }),
    }),
  ),
});

export const DoseSchema = Union([ValueDoseSchema, RangeDoseSchema, OptionsDoseSchema, LogDependencyDoseSchema]);

export type ConcreteDose = Static<typeof ConcreteDoseSchema>;
export type LogDependencyDose = Static<typeof LogDependencyDoseSchema>;
export type Dose = Static<typeof DoseSchema>;
