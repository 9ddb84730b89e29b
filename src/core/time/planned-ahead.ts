import type { DateTime } from 'luxon';

/** How far ahead doses and care tasks are planned. Later days have none, whatever is prescribed. */
export const plannedAhead = { days: 14 };

/** What an empty page says about a later day. Relatives who take a resident on a trip must not read that nothing is due. */
export const unplannedText = (day: DateTime, today: DateTime) =>
  day.startOf('day') > today.startOf('day').plus(plannedAhead)
    ? "The tasks of this day aren't planned yet. They appear 14 days before."
    : '';
