import { inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { counted } from '../../../core/helpers/plural';
import { readings } from '../../../core/logs/readings';
import { loader } from '../../../data/loading/loader';
import type { Behavior, BehaviorLog } from '../../../data/entities/records';
import { BehaviorsSelectors, ResidentBehaviorsPageActions } from '../../../store/logs/behaviors';
import { loadNote } from '../../../ui/controls/load-note';
import { emptied } from '../../../ui/forms/emptied';
import { FieldsOf, number, select, textarea } from '../../../ui/forms/fields';
import { isEmpty } from '../../../ui/forms/values';
import { fact, severityText } from './facts';

/** Which details a log needs depends on the behavior. */
export function behaviorFields(residentId: () => string, stored: () => BehaviorLog | undefined): FieldsOf<BehaviorLog> {
  const all = inject(Store).selectSignal(BehaviorsSelectors.selectBehaviorsByResident);
  const behaviors = () => all()[residentId()] ?? [];
  const loading = loader('behaviors', () =>
    ResidentBehaviorsPageActions.getBehaviors({
      params: { query: { residentId: residentId(), $sort: { name: 1 } } },
    }),
  );
  const options = () => [
    ...behaviors().map(({ id, name, description, archivedAt }) => ({
      id,
      name,
      description: description ?? '',
      ...(archivedAt && { aside: 'Archived' }),
    })),
    ...loadNote(loading),
  ];
  const behaviorOf = ({ behaviorId }: BehaviorLog) => behaviors().find(({ id }) => id === behaviorId);
  const asks = (what: keyof Behavior) => (log: BehaviorLog) => !!behaviorOf(log)?.[what];
  const scaleOf = (log: BehaviorLog) => behaviorOf(log)?.requiredSeverityRatingScale ?? undefined;
  const isStored = ({ behaviorId }: BehaviorLog) => stored()?.behaviorId === behaviorId;
  /** Nobody has to make up what the behavior did not ask for when the log was recorded. */
  const needs = (what: keyof Behavior, field: keyof BehaviorLog) => (log: BehaviorLog) =>
    asks(what)(log) && !(isStored(log) && isEmpty(stored()![field]));
  /** A detail is asked for, or was recorded and stays, whatever behavior is chosen. Only a rating belongs to its behavior. */
  const detail = (what: keyof Behavior, field: keyof BehaviorLog) => ({
    visibleWhen: (log: BehaviorLog) =>
      asks(what)(log) || (!!stored()?.[field] && (field !== 'severityRating' || isStored(log))),
    required: needs(what, field),
  });

  return {
    behaviorId: select('Behavior', options, {
      required: true,
      detailed: true,
      noOptionsText: 'This resident has no behaviors yet. To add one, choose View Logs for Behavior in the notebook.',
      // each behavior has a scale of its own
      onChange: (now, before) => emptied(before, [before.behaviorId, now.behaviorId], { severityRating: null }),
    }),
    antecedent: textarea('Antecedent', { ...detail('requireAntecedent', 'antecedent'), maxLength: 1000 }),
    consequence: textarea('Consequence', { ...detail('requireConsequence', 'consequence'), maxLength: 1000 }),
    occurrences: number('Occurrences', readings.behaviorLogs.occurrences),
    duration: number('Duration (minutes)', {
      ...readings.behaviorLogs.duration,
      ...detail('requireDuration', 'duration'),
    }),
    severityRating: number((log) => (scaleOf(log) ? `Severity Rating (1 - ${scaleOf(log)})` : 'Severity Rating'), {
      ...detail('requiredSeverityRatingScale', 'severityRating'),
      min: 1,
      max: scaleOf,
    }),
    notes: textarea('Notes', { required: needs('requireNotes', 'notes') }),
  };
}

/**
 * The details of a log, also those that its behavior doesn't ask for any more. For the details of a log and for reports.
 */
export function behaviorDetails(log: BehaviorLog & { behavior?: Behavior }) {
  const { occurrences, duration, antecedent, consequence, notes } = log;
  const severity = severityText(log);
  return {
    counts: [
      counted(occurrences, 'Occurrence'),
      ...fact(duration, ' min').map(({ text }) => text),
      ...(severity ? [`${severity} Severity`] : []),
    ],
    texts: [
      { title: 'Antecedent', text: antecedent },
      { title: 'Consequence', text: consequence },
      { title: 'Notes', text: notes },
    ].filter(({ text }) => text) as { title: string; text: string }[],
  };
}
