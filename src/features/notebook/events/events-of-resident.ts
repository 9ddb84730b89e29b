/*
 * Merges events of several kinds into one list, filtered by kind, date range and medical event
 * type. The page's loader also uses lastMoment, so that the server is asked for the same span of
 * time that the list shows.
 */
import type { DateRangeFilterValue } from '../../../core/time/date-range-filter';
import type { MedicalEvent } from '../../../data/entities/records';
import type { EventListFilters } from '../../../store/shared/page-filters';
import { AnyEvent, EventKind, eventKinds, EventRecords, kindOf } from '../public/event-kinds';

export const DEFAULT_PRESET = 'past60Days';

export interface ListedEvent {
  id: string;
  kind: EventKind;
  event: AnyEvent;
}

/** The end of a range. The default one also includes later appointments, so that new ones appear in the list. */
export const lastMoment = (kind: EventKind, { type, preset, endDate }: DateRangeFilterValue) =>
  kind === 'appointment' && type === 'preset' && preset === DEFAULT_PRESET ? undefined : endDate;

/** A resident's events that match the filters, newest first. */
export function listEvents(
  events: { readonly [Kind in EventKind]: readonly EventRecords[Kind][] },
  { types, medicalEventTypes, dateRange }: EventListFilters,
): ListedEvent[] {
  // An event without a typeId passes, whatever medical event types are chosen.
  const isChosen = ({ typeId }: Partial<MedicalEvent>) => !typeId || medicalEventTypes.includes(typeId);
  // Going through eventKinds instead of types fixes the order of the kinds. The sort below is
  // stable and keeps that order for events at the same time.
  return eventKinds
    .filter((kind) => types.includes(kind))
    .flatMap((kind) => {
      const last = lastMoment(kind, dateRange);
      // Both ends are inclusive. A time that can't be parsed is NaN, fails the first comparison
      // and leaves its event out.
      const isInRange = (time: number) => time >= +dateRange.startDate && (!last || time <= +last);
      return (events[kind] as readonly AnyEvent[])
        .map((event) => ({ id: event.id, kind, event, time: Date.parse(kindOf(kind).at(event)) }))
        .filter(({ event, time }) => isInRange(time) && isChosen(event as Partial<MedicalEvent>));
    })
    .sort((a, b) => b.time - a.time);
}
