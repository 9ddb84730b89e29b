/*
 * Declares, for each type of log with a plain form, which fields it asks for and within which
 * limits. The keys are checked against `LogFormId` and the fields against the record of that type,
 * so a new form type without an entry here does not compile. Units that are not asked for are
 * stored through hidden fields with a fixed start value. The moods are sorted into a copy, which
 * leaves the shared lookup list in its own order.
 */
import { lookups } from '../../../core/lookups/lookups';
import { LogTypeId } from '../../../core/logs/log-types';
import type { RecordOf } from '../../../data/entities/records';
import type { TableOf } from '../../../store/logs/log-events';
import {
  textarea,
  LayoutItem,
  checkbox,
  FieldsOf,
  hidden,
  number,
  section,
  select,
  yesNo,
} from '../../../ui/forms/fields';
import type { LogFormId } from '../public/open-log-form';

/**
 * The record that is stored for a type of log, found by way of its table.
 */
export type LogOf<Type extends LogTypeId> = RecordOf<TableOf<Type>>;
/**
 * Either one group of fields, or a list in which headings stand between groups, as for `position`.
 */
type Parts<T> = FieldsOf<T> | readonly (FieldsOf<T> | LayoutItem<T>)[];

/**
 * What the two helpers below need to know of a log, so that water and food can share them.
 */
interface Refusable {
  refused: boolean;
}
/** A refused meal has no amount, but needs a note. */
const nothingIfRefused = { fixedValue: ({ refused }: Refusable) => (refused ? 0 : undefined) };
/**
 * The name `notes` is also that of a common field, which this one replaces in the form. While
 * nothing is refused, the note stays optional.
 */
const reasonIfRefused = textarea<Refusable>('Notes', { required: ({ refused }) => refused });

/**
 * Shared by blood pressure and oxygen; the latter spreads it to add a unit and half width.
 */
const pulse = { required: true, min: 0, max: 500, integer: true } as const;
/**
 * Both ends are allowed: 10 and 400 pass, 9 and 401 do not. That systolic must exceed diastolic is
 * not expressed here, as each field knows only its own limits.
 */
const pressure = { required: true, min: 10, max: 400, integer: true } as const;

/** The fields of each type of log. Notes, time and author follow in every form. */
export const logFields: { readonly [Type in LogFormId]: Parts<LogOf<Type>> } = {
  bp: {
    systolic: number('Systolic', pressure),
    diastolic: number('Diastolic', pressure),
    pulse: number('Pulse', pulse),
  },
  bs: { level: number('Level', { required: true, min: 0, max: 3000, unit: 'mg/dL' }) },
  oxygen: {
    level: number('Level', { required: true, min: 0, max: 100, integer: true, unit: '% SpO2', half: true }),
    pulse: number('Pulse', { ...pulse, unit: 'bpm', half: true }),
  },
  temp: {
    temperature: number('Temperature', { required: true, min: 80, max: 120, unit: '°F' }),
    temperatureUnit: hidden('fahrenheit'),
  },
  weight: {
    weight: number('Weight', { required: true, min: 0, max: 1000, unit: 'lbs' }),
    weightUnitId: hidden('lbs'),
  },
  water: {
    refused: checkbox('Refused Water'),
    amount: number('Amount', { required: true, min: 0, max: 300, unit: 'oz', ...nothingIfRefused }),
    notes: reasonIfRefused,
  },
  food: {
    refused: checkbox('Refused Food'),
    mealTypeId: select('Meal Type', lookups.mealTypes, { required: true }),
    // a second helping makes more than 100 %
    amount: number('Amount', { required: true, min: 0, max: 500, unit: '%', ...nothingIfRefused }),
    notes: reasonIfRefused,
  },
  mood: {
    mood: select(
      'Mood',
      lookups.moods.toSorted((a, b) => a.name.localeCompare(b.name)),
      { required: true, defaultValue: 'neutral' },
    ),
  },
  shower: { wasGiven: yesNo('Was shower given?', { required: true }) },
  bm: {
    bmSizeId: select('Size', lookups.bmSizes, { required: true }),
    bmTextureId: select('Texture', lookups.bmTextures, { required: true }),
  },
  position: [
    section('From Position'),
    {
      fromPositionId: select('Position', lookups.positions, { required: true, half: true }),
      fromSideId: select('Side', lookups.positionSides, { required: true, half: true }),
    },
    section('To Position'),
    {
      toPositionId: select('Position', lookups.positions, { required: true, half: true }),
      toSideId: select('Side', lookups.positionSides, { required: true, half: true }),
    },
  ],
};
