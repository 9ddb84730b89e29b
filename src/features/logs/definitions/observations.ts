/*
 * Turns the observations of a body check into short texts for display, and counts them across
 * logs. `found` words the finding and `placeOf` its place, and the exported functions combine
 * these into a full list or one summary line. An empty list is stated as a finding of its own.
 */
import { lookupValue } from '../../../core/lookups/lookups';
import type { BodyCheckObservation } from '../../../data/entities/records';
import type { LogVM } from '../../../store/logs/log-selectors';
import { Fact, fact, words } from './facts';

/** `2" Minor Bruise` */
const found = ({ size, severityLevelId, bodyAbnormalityId, isNew }: BodyCheckObservation): Fact => ({
  text: words(
    size && `${size}"`,
    lookupValue('severityLevels', severityLevelId),
    lookupValue('bodyAbnormalities', bodyAbnormalityId),
  ),
  ...(isNew && { tag: 'New' }),
});
const placeOf = ({ bodyPlaneId, bodyPartId }: BodyCheckObservation) =>
  words(lookupValue('bodyPlanes', bodyPlaneId), lookupValue('bodyParts', bodyPartId));

/** Each with its place on the body. */
export const eachObservation = ({ observations = [] }: Partial<LogVM<'bodyCheck'>>) =>
  observations.map((one) => ({ id: one.id, found: found(one), place: placeOf(one), notes: one.notes }));

const NONE = fact('No abnormalities observed');

/**
 * A log without `observations` gives no facts at all, since only a list of length 0 leads to
 * `NONE`.
 */
export const observationFacts = (log: Partial<LogVM<'bodyCheck'>>): Fact[] =>
  log.observations?.length === 0 ? NONE : eachObservation(log).flatMap(({ found, place }) => [found, ...fact(place)]);

/**
 * Missing and empty lists both end in `NONE` here. One observation is told in full, two become "2
 * Observations", tagged "New" if at least one of them is.
 */
export function observationSummary({ observations = [] }: Partial<LogVM<'bodyCheck'>>): Fact[] {
  const [only] = observations;
  if (!only) return NONE;
  if (observations.length === 1) return [found(only)];
  return [
    { text: `${observations.length} Observations`, ...(observations.some((one) => one.isNew) && { tag: 'New' }) },
  ];
}

/**
 * An unknown severity, or one without a rating, counts as 0 and so is not moderate; a rating of 2
 * is.
 */
const isModerate = ({ severityLevelId }: BodyCheckObservation) =>
  (lookupValue('severityLevels', severityLevelId, 'rating') ?? 0) > 1;
/**
 * The counts overlap: one new observation rated 2 adds 1 to `all`, `new` and `moderate`.
 */
export const countObservations = (logs: readonly LogVM<'bodyCheck'>[]) => {
  const all = logs.flatMap(({ observations }) => observations);
  return { all: all.length, new: all.filter(({ isNew }) => isNew).length, moderate: all.filter(isModerate).length };
};
