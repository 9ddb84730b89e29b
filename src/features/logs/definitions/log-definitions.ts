/*
 * Holds, in one table, what differs between the types of logs: the fields of their forms, their
 * texts for rows and cards, and the figures over several logs. Its mapped type demands an entry
 * for each `LogTypeId`, and checks each entry against the record of its own type. Code that knows
 * the type only at run time goes through the functions at the end, which look up the entry and
 * fall back to a default where it leaves something out. Texts are built from lists of facts and
 * figures from lists of values, so a value that was not recorded drops out or shows as "-" instead
 * of counting as 0.
 */
import { lookups, lookupValue } from '../../../core/lookups/lookups';
import type { LogTypeId } from '../../../core/logs/log-types';
import { readings } from '../../../core/logs/readings';
import type { FacilityTime } from '../../../core/time/facility-time';
import type { ResidentLog, SleepLog } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import {
  checkbox,
  choice,
  dateTime,
  hidden,
  note,
  number,
  section,
  select,
  textarea,
  yesNo,
} from '../../../ui/forms/fields';
import { emptied } from '../../../ui/forms/emptied';
import { behaviorFields } from './behavior';
import { bodyCheckFields, toBodyCheckForm } from './body-check';
import { alarming, Fact, fact, words } from './facts';
import { dailyWater, Figure, figure, highest, lowest, mealFigure, mean, measured, weightFigures } from './figures';
import type { LogDefinition } from './log-definition';
import { countObservations, observationFacts, observationSummary } from './observations';
import { fromSeizureForm, seizureFields, toSeizureForm } from './seizure';
import { hasDetails, isCatheter, urineText } from './urine';

interface Refusable {
  refused: boolean;
  amount: number | null;
}
/** A refused meal or drink counts as 0 and needs a note. */
const refusal = (label: string) =>
  checkbox<Refusable>(label, {
    // Ticking the box puts the amount at 0, and unticking it puts it at null, so that the 0 of a
    // refusal does not stay behind as if it had been measured.
    onChange: (now, before) => emptied(before, [before.refused, now.refused], { amount: now.refused ? 0 : null }),
  });
/**
 * Spread last into the options of an amount. The field is locked while the box is ticked, so the
 * amount can't contradict the refusal.
 */
const lockedIfRefused = { disabledWhen: ({ refused }: Refusable) => refused };
/**
 * Takes the place of the usual notes field, because it has the same name.
 */
const reasonIfRefused = textarea<Refusable>('Notes', { required: ({ refused }) => refused });

const position = { required: true, half: true } as const;

/** A lower oxygen level is marked, because it needs action. */
const LEAST_OXYGEN = 90;
const isLoose = ({ bmTextureId }: LogVM<'bm'>) => bmTextureId === 'diarrhea' || bmTextureId === 'liquid';
/** Zeros alone are not a report yet. */
const isReport = ({ hoursAsleep, hoursAwake, timesUp }: SleepLog) => !!(hoursAsleep || hoursAwake || timesUp);
/**
 * Tells whether the fields of the report are shown. They are while no check is chosen, so a new
 * log offers both the check and the report. Choosing "Awake" hides the report unless it has a
 * value other than 0.
 */
const hasReport = (log: SleepLog) => isReport(log) || !log.sleepCheck;
/** A part of the sleep report. */
const asleep = { half: true, placeholder: 'e.g. 1', visibleWhen: hasReport } as const;

/** All types of logs: the fields of their forms, their texts and their figures. */
export const logDefinitions: { readonly [Type in LogTypeId]: LogDefinition<Type> } = {
  activity: {
    // The import sits in a function, so the form is loaded when it is first asked for and not
    // together with this table.
    form: () => import('../activities/activity-log.form'),
    // The name of a linked activity comes first, then the text typed in its place. A log with
    // neither still gets a text, so its row is not blank. Only a linked activity has a type to
    // show as a tag: Bingo of type 'outing' reads "Bingo (Outing)".
    reads: ({ activity, otherValue }) => [
      {
        text: activity?.name ?? otherValue ?? 'Deleted activity',
        ...(activity && { tag: lookupValue('activityTypes', activity.type) }),
      },
    ],
    details: () => import('../activities/activity-log-info.modal'),
    // `momentOf` uses this instead of `recordAt`, so an activity belongs to the day on which it
    // started.
    at: ({ startAt }) => startAt,
    editLabel: 'Edit Batch',
    // An empty text stands for no warning. With 3 participants, the warning says that the log will
    // be deleted for all 3.
    removal: ({ participants: { length } }) =>
      length > 1 ? `It was recorded for ${length} residents and will be deleted for all of them.` : '',
  },
  behavior: {
    fields: behaviorFields,
    reads: ({ behavior }) => fact(behavior?.name),
    onCard: ({ behavior, notes }) => [...fact(behavior?.name), ...fact(notes, '', 'Notes')],
    details: () => import('../behaviors/behavior-log-info.modal'),
  },
  bp: {
    fields: {
      systolic: number('Systolic', readings.bloodPressureLogs.systolic),
      diastolic: number('Diastolic', readings.bloodPressureLogs.diastolic),
      pulse: number('Pulse', readings.bloodPressureLogs.pulse),
    },
    // `words` drops a missing pulse together with its colon: 120, 80 and 72 read "120/80 : 72",
    // without a pulse just "120/80".
    reads: ({ systolic, diastolic, pulse }) => fact(words(`${systolic}/${diastolic}`, pulse && `: ${pulse}`)),
    onCard: ({ systolic, diastolic, pulse }) => [
      ...fact(systolic, '', 'Sys:'),
      ...fact(diastolic, '', 'Dia:'),
      ...fact(pulse, '', 'Pulse:'),
    ],
    // `mean` answers undefined when no log has the value, and `?.` passes that on, so `figure`
    // shows "-". Otherwise it has already rounded: 121 and 130 average 125.5, which becomes "126".
    figures: (logs) => [
      figure('Avg. Systolic', mean(measured(logs, 'systolic'))?.toFixed()),
      figure('Avg. Diastolic', mean(measured(logs, 'diastolic'))?.toFixed()),
      figure('Avg. Pulse', mean(measured(logs, 'pulse'))?.toFixed()),
    ],
  },
  bs: {
    fields: { level: number('Level', { ...readings.bloodSugarLogs.level, unit: 'mg/dL' }) },
    reads: ({ level }) => fact(level, ' mg/dL'),
    // The lowest and highest levels are shown as recorded, and only the average is rounded. Levels
    // of 90 and 151 give 121, 90 and 151.
    figures(logs) {
      const levels = measured(logs, 'level');
      return [figure('Avg.', mean(levels)?.toFixed()), figure('Low', lowest(levels)), figure('High', highest(levels))];
    },
    marksOneTask: true,
  },
  bodyCheck: {
    fields: bodyCheckFields,
    toForm: toBodyCheckForm,
    reads: observationSummary,
    onCard: observationFacts,
    figures(logs) {
      const count = countObservations(logs);
      return [figure('Observes', count.all), figure('New', count.new), figure('Moderate+', count.moderate)];
    },
    row: 'expands',
  },
  bm: {
    fields: {
      bmSizeId: select('Size', lookups.bmSizes, { required: true }),
      bmTextureId: select('Texture', lookups.bmTextures, { required: true }),
    },
    // Both values have to say that there was nothing. Size 'no' with texture 'solid' is still
    // spelled out, as "None Solid".
    reads: ({ bmSizeId, bmTextureId }) =>
      bmSizeId === 'no' && bmTextureId === 'none'
        ? fact('No Bowel Movement')
        : fact(words(lookupValue('bmSizes', bmSizeId), lookupValue('bmTextures', bmTextureId))),
    onCard: ({ bmSizeId, bmTextureId }) => [
      ...fact(lookupValue('bmSizes', bmSizeId), '', 'Size:'),
      ...fact(lookupValue('bmTextures', bmTextureId), '', 'Texture:'),
    ],
    // Counts the textures 'diarrhea' and 'liquid' together. With none of them the figure is 0, not
    // "-", because the logs do answer the question.
    figures: (logs) => [figure('Diarrhea', logs.filter(isLoose).length)],
  },
  food: {
    fields: {
      refused: refusal('Refused Food'),
      mealTypeId: select('Meal Type', lookups.mealTypes, { required: true }),
      amount: number('Amount', { ...readings.foodLogs.amount, unit: '%', ...lockedIfRefused }),
      notes: reasonIfRefused,
    },
    // The meal is the label here, so its colon belongs to the text, and "Meal:" stands in when the
    // type has no name. The refusal is tested first, because a refused meal has an amount of 0 and
    // would otherwise read "Lunch: 0%".
    reads({ mealTypeId, refused, amount }) {
      const meal = `${lookupValue('mealTypes', mealTypeId) ?? 'Meal'}:`;
      return refused ? [alarming('Refused', meal)] : fact(amount, '%', meal);
    },
    // On a card the meal is a fact of its own, so the amount gets its own label and a refusal
    // needs none.
    onCard: ({ mealTypeId, refused, amount }) => [
      ...fact(lookupValue('mealTypes', mealTypeId)),
      ...(refused ? [alarming('Refused')] : fact(amount, '%', 'Amount:')),
    ],
    // Each average covers only the logs of its own meal. A refused meal stored with 0 lowers it:
    // 100 and a refusal give 50%. A log of any other meal type counts in the number of records
    // alone.
    figures: (logs) => [
      mealFigure(logs, 'Breakfast', 'breakfast'),
      mealFigure(logs, 'Lunch', 'lunch'),
      mealFigure(logs, 'Dinner', 'dinner'),
    ],
  },
  mood: {
    fields: {
      mood: select(
        'Mood',
        lookups.moods.toSorted((a, b) => a.name.localeCompare(b.name)),
        { required: true, defaultValue: 'neutral' },
      ),
    },
    reads: ({ mood }) => fact(lookupValue('moods', mood)),
  },
  oxygen: {
    fields: {
      level: number('Level', { ...readings.oxygenLogs.level, unit: '% SpO2', half: true }),
      pulse: number('Pulse', { ...readings.oxygenLogs.pulse, unit: 'bpm', half: true }),
    },
    // The level decides for both facts, so at 89 the pulse is marked as well. The limit itself is
    // not low: 90 stays unmarked.
    reads: ({ level, pulse }) =>
      [...fact(level, '% SpO2'), ...fact(pulse, '', 'Pulse:')].map((one) => ({
        ...one,
        ...(level < LEAST_OXYGEN && { isAlarming: true }),
      })),
    figures: (logs) => [
      figure('Avg. Level', mean(measured(logs, 'level'))?.toFixed(1)),
      figure('Avg. Pulse', mean(measured(logs, 'pulse'))?.toFixed()),
    ],
  },
  position: {
    fields: [
      section('From Position'),
      {
        fromPositionId: select('Position', lookups.positions, position),
        fromSideId: select('Side', lookups.positionSides, position),
      },
      section('To Position'),
      {
        toPositionId: select('Position', lookups.positions, position),
        toSideId: select('Side', lookups.positionSides, position),
      },
    ],
    // Only the new position is told; the one before it is kept in the log but not shown. If
    // neither value has a name, the joined text is empty and `fact` leaves it out.
    reads: ({ toPositionId, toSideId }) =>
      fact(words(lookupValue('positions', toPositionId), lookupValue('positionSides', toSideId))),
  },
  seizure: {
    fields: seizureFields,
    toForm: toSeizureForm,
    fromForm: fromSeizureForm,
    // `|| null` turns a count of 0 into a missing value, because `fact` would keep the 0 and write
    // "0 Symptoms". It also covers a log that comes without its symptoms.
    reads: ({ duration, symptoms }) => [
      ...fact(duration),
      ...fact(symptoms?.length || null, symptoms?.length === 1 ? ' Symptom' : ' Symptoms'),
    ],
  },
  shower: {
    fields: { wasGiven: yesNo('Was shower given?', { required: true }) },
    reads: ({ wasGiven }) => fact(wasGiven ? 'Yes' : 'No'),
    // "Not Given" is the rest, so a log without an answer counts there too. Of three logs with
    // true, false and nothing, 1 was given and 2 were not.
    figures(logs) {
      const given = logs.filter(({ wasGiven }) => wasGiven).length;
      return [figure('Given', given), figure('Not Given', logs.length - given)];
    },
  },
  sleep: {
    // a check or a report: beginning one of them hides and empties the other
    fields: [
      section('Sleep Check', { visibleWhen: (log) => !isReport(log) }),
      note('Record a simple sleep check by selecting if the resident was Asleep or Awake.'),
      {
        sleepCheck: choice('The resident was', lookups.sleepChecks, {
          // As soon as a report value other than 0 is entered, the check is hidden and cleared, so
          // a log is not saved as both.
          visibleWhen: (log) => !isReport(log),
          clearWhenHidden: true,
          // The other direction: choosing a check empties the report, also zeros, which leave the
          // check visible. Clearing the choice changes nothing else.
          onChange: ({ sleepCheck }) =>
            sleepCheck ? { hoursAsleep: null, hoursAwake: null, timesUp: null } : undefined,
        }),
      },
      section('Sleep Report', { visibleWhen: hasReport }),
      note(
        'Record a sleep report by indicating the time the resident was asleep and awake; as well as the number of ' +
          'times they got up.',
      ),
      {
        hoursAsleep: number('Asleep', { ...asleep, ...readings.sleepLogs.hoursAsleep, unit: 'hrs' }),
        hoursAwake: number('Awake', { ...asleep, ...readings.sleepLogs.hoursAwake, unit: 'hrs' }),
        timesUp: number('Times Up', { ...asleep, ...readings.sleepLogs.timesUp }),
      },
      section(''),
    ],
    // Made for both kinds of log, since the values of the other kind are empty and drop out. A
    // recorded 0 stays: "Asleep: 0 hr".
    reads: ({ sleepCheck, hoursAsleep, hoursAwake, timesUp }) => [
      ...fact(lookupValue('sleepChecks', sleepCheck)),
      ...fact(hoursAsleep, ' hr', 'Asleep:'),
      ...fact(hoursAwake, ' hr', 'Awake:'),
      ...fact(timesUp, '', 'Times up:'),
    ],
    figures: (logs) => [
      figure('Avg. Asleep', mean(measured(logs, 'hoursAsleep'), 1)?.toFixed(1), 'hr'),
      figure('Avg. Awake', mean(measured(logs, 'hoursAwake'), 1)?.toFixed(1), 'hr'),
      figure('Avg. Times Up', mean(measured(logs, 'timesUp'))?.toFixed(1)),
    ],
    row: 'still',
  },
  note: {
    formName: 'Note',
    fields: {
      notes: textarea('Notes', { required: true, lines: 4 }),
      // can be dated in the future, for a later shift
      recordAt: dateTime('', { now: true, required: true }),
    },
    reads: ({ notes }) => fact(notes),
  },
  temp: {
    fields: {
      temperature: number('Temperature', { ...readings.temperatureLogs.temperature, unit: '°F' }),
      temperatureUnit: hidden('fahrenheit'),
    },
    reads: ({ temperature }) => fact(temperature, ' °F'),
    // The average is rounded to one decimal, and all three are written with one, so 98 reads
    // "98.0". For 98.6 and 99.5 the average of 99.05 becomes "99.1".
    figures(logs) {
      const temperatures = measured(logs, 'temperature');
      return [
        figure('Avg.', mean(temperatures, 1)?.toFixed(1)),
        figure('Low', lowest(temperatures)?.toFixed(1)),
        figure('High', highest(temperatures)?.toFixed(1)),
      ];
    },
  },
  urine: {
    fields: {
      typeId: choice('Type', lookups.urineLogTypes, { required: true }),
      amount: number('Amount', {
        half: true,
        // Until a type is chosen there is no amount to enter. Switching to 'didNotUrinate' hides
        // the field and clears it, so no amount from the earlier choice is saved.
        visibleWhen: ({ typeId }) => typeId && typeId !== 'didNotUrinate',
        clearWhenHidden: true,
        ...readings.urineLogs.amount,
        required: isCatheter,
        // A catheter needs an amount, and 0 is a valid one. For other types the amount may stay
        // empty, but if given it is at least 1. This stands after the spread readings so that it
        // wins over a `min` among them.
        min: (log) => (isCatheter(log) ? 0 : 1),
      }),
      measurementId: select('Measurement', [{ id: 'ml', name: 'mL' } as const, { id: 'cc', name: 'CC' } as const], {
        half: true,
        visibleWhen: hasDetails,
        clearWhenHidden: true,
        required: true,
      }),
      color: select('Color', lookups.urineColors, {
        visibleWhen: hasDetails,
        clearWhenHidden: true,
        required: isCatheter,
      }),
    },
    reads: (log) => fact(urineText(log)),
    marksOneTask: true,
  },
  water: {
    fields: {
      refused: refusal('Refused Water'),
      amount: number('Amount', { ...readings.waterLogs.amount, unit: 'oz', ...lockedIfRefused }),
      notes: reasonIfRefused,
    },
    // The refusal comes first here as well, since its amount of 0 would read as a measured "0 Oz".
    reads: ({ refused, amount }) => (refused ? [alarming('Refused')] : fact(amount, ' Oz')),
    onCard: ({ refused, amount }) => (refused ? [alarming('Refused')] : fact(amount, ' oz.')),
    // `dailyWater` adds up each day and then averages the days: 8 and 8 on one day and 10 on the
    // next give 13, not the 9 of a single drink. A day without any amount is left out, but one
    // with only a refusal stored as 0 counts as 0.
    figures: (logs, ft) => [figure('Avg. Daily', dailyWater(logs, ft), 'oz')],
  },
  weight: {
    fields: {
      weight: number('Weight', { ...readings.weightLogs.weight, unit: 'lbs' }),
      weightUnitId: hidden('lbs'),
    },
    reads: ({ weight }) => fact(weight, ' lbs'),
    onCard: ({ weight }) => fact(weight, ' lbs.'),
    figures: weightFigures,
  },
};

/** For code that treats all types alike. */
export const definitionOf = (type: LogTypeId) => logDefinitions[type] as unknown as LogDefinition<any>;

/** The values of a log as texts: short ones in lists, or those for cards. */
export function factsOf(type: LogTypeId, log: object, place?: 'card'): Fact[] {
  // Taking the functions out of the entry separates them from it, so no `reads` or `onCard` may
  // use `this`. `definitionOf` gives up the type of the log, so the caller has to pass a log that
  // belongs to `type`; the compiler won't notice a mix-up.
  const { reads, onCard } = definitionOf(type);
  // A type without `onCard` uses `reads` on cards too, so the two need separate entries only where
  // they differ.
  return ((place === 'card' && onCard) || reads)(log);
}

/** What to know before a log is deleted. */
export const removalWarning = (type: LogTypeId, log: object) => definitionOf(type).removal?.(log) ?? '';

/** When it happened, which determines its day. */
export const momentOf = (type: LogTypeId, log: object): string =>
  definitionOf(type).at?.(log) ?? (log as ResidentLog).recordAt;

/**
 * The number of records comes first for every type, and is the only figure for types that define
 * none, such as mood. The logs have to be sorted newest first, because the figures for weight take
 * the first entry as the latest.
 */
export const figuresOf = (type: LogTypeId, logs: readonly object[], ft: FacilityTime): Figure[] => [
  figure('Records', logs.length),
  ...(definitionOf(type).figures?.(logs, ft) ?? []),
];
