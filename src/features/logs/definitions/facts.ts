import type { Behavior, BehaviorLog } from '../../../data/entities/records';

/** One value of a log: "Sys: 120", "98.6 °F". */
export interface Fact {
  label?: string;
  text: string;
  /** Shown as a pill after the text: "New", "Outing". */
  tag?: string;
  isAlarming?: boolean;
}
type Value = string | number | null | undefined;

/** Empty if the value was not recorded. */
export const fact = (value: Value, unit = '', label = ''): Fact[] =>
  value === null || value === undefined || value === '' ? [] : [{ text: `${value}${unit}`, ...(label && { label }) }];

export const alarming = (text: string, label = ''): Fact => ({ text, isAlarming: true, ...(label && { label }) });

export const words = (...all: (Value | false)[]) => all.filter(Boolean).join(' ');

/** "2/5", on the scale of its behavior. */
export const severityText = ({ behavior, severityRating }: BehaviorLog & { behavior?: Behavior | null }) =>
  words(severityRating && [severityRating, behavior?.requiredSeverityRatingScale].filter(Boolean).join('/'));

/** For labels, prints and searches, where there is only text. */
export const textOf = (facts: readonly Fact[], separator = ' ') =>
  facts.map(({ label, text }) => words(label, text)).join(separator);
