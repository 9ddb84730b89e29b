/** The days of the week. Their ids are the fields of a schedule. */
export const WEEKDAYS = [
  { id: 'su', name: 'Su', long: 'Sunday' },
  { id: 'mo', name: 'Mo', long: 'Monday' },
  { id: 'tu', name: 'Tu', long: 'Tuesday' },
  { id: 'we', name: 'We', long: 'Wednesday' },
  { id: 'th', name: 'Th', long: 'Thursday' },
  { id: 'fr', name: 'Fr', long: 'Friday' },
  { id: 'sa', name: 'Sa', long: 'Saturday' },
] as const;
export type WeekdayId = (typeof WEEKDAYS)[number]['id'];
