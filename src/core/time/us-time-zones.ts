/** The time zones in which facilities can be, as lists offer them. */
export const US_TIME_ZONES = [
  { id: 'America/Los_Angeles', name: 'Pacific', abbr: 'PT' },
  { id: 'America/Denver', name: 'Mountain', abbr: 'MT' },
  { id: 'America/Phoenix', name: 'Arizona/Phoenix', abbr: 'MST' },
  { id: 'America/Chicago', name: 'Central', abbr: 'CT' },
  { id: 'America/New_York', name: 'Eastern', abbr: 'ET' },
] as const;
