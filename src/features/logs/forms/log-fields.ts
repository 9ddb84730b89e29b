import { lookups } from '../../../core/lookups/lookups';
import { LogTypeId } from '../../../core/logs/log-types';
import type { RecordOf } from '../../../data/entities/records';
import type { TableOf } from '../../../store/medication-logs/logs/log-events';
import { area, Between, check, FieldsOf, kept, number, section, select, yesNo } from '../../../ui/forms/fields';
import type { LogFormId } from '../public/open-log-form';

export type LogOf<Type extends LogTypeId> = RecordOf<TableOf<Type>>;
type Parts<T> = FieldsOf<T> | readonly (FieldsOf<T> | Between<T>)[];

interface Refusable {
  refused: boolean;
}
/** Who refuses has had nothing, and somebody says why. */
const nothingIfRefused = { fixed: ({ refused }: Refusable) => (refused ? 0 : undefined) };
const reasonIfRefused = area<Refusable>('Notes', { needed: ({ refused }) => refused });

const pulse = { needed: true, min: 0, max: 500, whole: true } as const;
const pressure = { needed: true, min: 10, max: 400, whole: true } as const;

/** What each type of log asks, before the notes, the time and who recorded it. */
export const logFields: { readonly [Type in LogFormId]: Parts<LogOf<Type>> } = {
  bp: {
    systolic: number('Systolic', pressure),
    diastolic: number('Diastolic', pressure),
    pulse: number('Pulse', pulse),
  },
  bs: { level: number('Level', { needed: true, min: 0, max: 3000, unit: 'mg/dL' }) },
  oxygen: {
    level: number('Level', { needed: true, min: 0, max: 100, whole: true, unit: '% SpO2', half: true }),
    pulse: number('Pulse', { ...pulse, unit: 'bpm', half: true }),
  },
  temp: {
    temperature: number('Temperature', { needed: true, min: 80, max: 120, unit: '°F' }),
    temperatureUnit: kept('fahrenheit'),
  },
  weight: {
    weight: number('Weight', { needed: true, min: 0, max: 1000, unit: 'lbs' }),
    weightUnitId: kept('lbs'),
  },
  water: {
    refused: check('Refused Water'),
    amount: number('Amount', { needed: true, min: 0, max: 300, unit: 'oz', ...nothingIfRefused }),
    notes: reasonIfRefused,
  },
  food: {
    refused: check('Refused Food'),
    mealTypeId: select('Meal Type', lookups.mealTypes, { needed: true }),
    // a second helping is more than the whole meal
    amount: number('Amount', { needed: true, min: 0, max: 500, unit: '%', ...nothingIfRefused }),
    notes: reasonIfRefused,
  },
  mood: {
    mood: select(
      'Mood',
      lookups.moods.toSorted((a, b) => a.name.localeCompare(b.name)),
      { needed: true, start: 'neutral' },
    ),
  },
  shower: { wasGiven: yesNo('Was shower given?', { needed: true }) },
  bm: {
    bmSizeId: select('Size', lookups.bmSizes, { needed: true }),
    bmTextureId: select('Texture', lookups.bmTextures, { needed: true }),
  },
  position: [
    section('From Position'),
    {
      fromPositionId: select('Position', lookups.positions, { needed: true, half: true }),
      fromSideId: select('Side', lookups.positionSides, { needed: true, half: true }),
    },
    section('To Position'),
    {
      toPositionId: select('Position', lookups.positions, { needed: true, half: true }),
      toSideId: select('Side', lookups.positionSides, { needed: true, half: true }),
    },
  ],
};
