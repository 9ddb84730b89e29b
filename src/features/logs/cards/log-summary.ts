/*
 * Turns a log into the few short lines that a card shows. `logSummary` maps each log type to a
 * function that takes the log apart and hands every value to `fact`, which answers with a list of
 * one line or none. The lists are spread or flattened together, so a missing value leaves no gap
 * and the order in the code is the order on the card. The mapped type demands an entry for every
 * `LogTypeId`, so a new type does not compile until it has one.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import { LogTypeId } from '../../../core/logs/log-types';
import type { BodyCheckObservation } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import type { LogId } from '../../../store/logs/log-events';
import type { LogOf } from '../forms/log-fields';

/** A log with the related records that are shown with it: a behavior, observations, symptoms. */
export type ShownLog<Type extends LogTypeId> = Type extends LogId ? LogVM<Type> : LogOf<Type>;

/** A line of a card: "Sys: 120", "98.6 °F". */
export interface Fact {
  label?: string;
  text: string;
  isNew?: boolean;
  isAlarming?: boolean;
}
type Told = string | number | null | undefined;

/** A missing measurement has no line. */
const fact = (text: Told, unit = '', label = ''): Fact[] =>
  text === null || text === undefined || text === '' ? [] : [{ text: `${text}${unit}`, ...(label && { label }) }];
/**
 * Drops every falsy part, so a 0 disappears here, while `fact` keeps it as a reading.
 */
const words = (...all: Told[]) => all.filter(Boolean).join(' ');

/** Only low oxygen is marked as an alert. A fast pulse can have harmless reasons. */
const LEAST_OXYGEN = 90;

/**
 * Gives one line for what was seen and, if a place is known, a second for where. Size 2, a
 * severity and an abnormality become one text such as `2" Negligible Bruise`. Only the first line
 * carries `isNew`, so an observation is marked once.
 */
const observed = (observation: BodyCheckObservation): Fact[] => {
  const { size, severityLevelId, bodyAbnormalityId, bodyPlaneId, bodyPartId, isNew } = observation;
  const what = words(
    size && `${size}"`,
    lookupValue('severityLevels', severityLevelId),
    lookupValue('bodyAbnormalities', bodyAbnormalityId),
  );
  const where = words(lookupValue('bodyPlanes', bodyPlaneId), lookupValue('bodyParts', bodyPartId));
  return [{ text: what, isNew }, ...fact(where)];
};

/** The contents of each type of log, short enough for a card. */
export const logSummary: { readonly [Type in LogTypeId]: (log: ShownLog<Type>) => Fact[] } = {
  activity: () => [],
  behavior: ({ behavior, notes }) => [...fact(behavior?.name), ...fact(notes, '', 'Notes')],
  bp: ({ systolic, diastolic, pulse }) => [
    ...fact(systolic, '', 'Sys:'),
    ...fact(diastolic, '', 'Dia:'),
    ...fact(pulse, '', 'Pulse:'),
  ],
  bs: ({ level }) => fact(level, ' mg/dL'),
  // The default covers a log that comes without its observations, on which `flatMap` would throw.
  bodyCheck: ({ observations = [] }) => observations.flatMap(observed),
  bm: ({ bmSizeId, bmTextureId }) => [
    ...fact(lookupValue('bmSizes', bmSizeId), '', 'Size:'),
    ...fact(lookupValue('bmTextures', bmTextureId), '', 'Texture:'),
  ],
  // An amount of 0 is a reading and gives "0%"; only null, undefined and an empty text are left
  // out.
  food: ({ mealTypeId, amount }) => [...fact(lookupValue('mealTypes', mealTypeId)), ...fact(amount, '%', 'Amount:')],
  mood: ({ mood }) => fact(lookupValue('moods', mood)),
  // The level decides for both lines: at 89 the pulse is marked too, at 90 neither is.
  oxygen: ({ level, pulse }) =>
    [...fact(level, '% SpO2'), ...fact(pulse, '', 'Pulse:')].map((one) => ({
      ...one,
      isAlarming: level < LEAST_OXYGEN,
    })),
  position: ({ toPositionId, toSideId }) =>
    fact(words(lookupValue('positions', toPositionId), lookupValue('positionSides', toSideId))),
  seizure: ({ duration, symptoms }) => [
    ...fact(duration),
    ...fact(symptoms?.length, symptoms?.length === 1 ? ' Symptom' : ' Symptoms'),
  ],
  shower: ({ wasGiven }) => fact(wasGiven ? 'Yes' : 'No'),
  sleep: ({ hoursAsleep, hoursAwake, timesUp }) => [
    ...fact(hoursAsleep, ' hr', 'Asleep:'),
    ...fact(hoursAwake, ' hr', 'Awake:'),
    ...fact(timesUp, '', 'Times up:'),
  ],
  temp: ({ temperature }) => fact(temperature, ' °F'),
  urine: ({ amount, measurementId, color }) => [
    ...fact(amount, measurementId ?? ''),
    ...fact(lookupValue('urineColors', color)),
  ],
  water: ({ amount }) => fact(amount, ' oz.'),
  weight: ({ weight }) => fact(weight, ' lbs.'),
  note: ({ notes }) => fact(notes),
};
