import type { Static } from 'typebox';
import { COMPARISON_OPERATORS } from '../helpers/compare-values';
import { IdOf } from './lookup.schema';
import { Array, Boolean, Enum, Number, Optional, StrictObject, String, Union } from './schema-builder';

/* Amounts are texts, so that what was prescribed stays as it was written: "0.50", "5/325". */
export const ValueDoseSchema = StrictObject({ value: String() });
export const RangeDoseSchema = StrictObject({ min: String(), max: String() });
export const OptionsDoseSchema = Array(String());
const ConcreteDoseSchema = Union([ValueDoseSchema, RangeDoseSchema, OptionsDoseSchema]);

/** The dose follows from a log that is written first: the first rule whose conditions all hold decides. */
export const LogDependencyDoseSchema = StrictObject({
  type: IdOf('logDetails'),
  rules: Array(
    StrictObject({
      conditions: Array(
        StrictObject({
          field: String(),
          operator: Enum(COMPARISON_OPERATORS),
          value: Union([String(), Number(), Boolean()]),
        }),
      ),
      /** To hold the medication takes no dose. */
      action: StrictObject({
        type: Enum(['give', 'hold']),
        doseTypeId: Optional(IdOf('doseTypes')),
        dose: Optional(ConcreteDoseSchema),
      }),
    }),
  ),
});

export const DoseSchema = Union([ValueDoseSchema, RangeDoseSchema, OptionsDoseSchema, LogDependencyDoseSchema]);

export type ConcreteDose = Static<typeof ConcreteDoseSchema>;
export type LogDependencyDose = Static<typeof LogDependencyDoseSchema>;
export type Dose = Static<typeof DoseSchema>;
