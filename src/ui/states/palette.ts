type Area = 'dashboard' | 'residents' | 'staff' | 'communication' | 'documents' | 'organization' | 'triggers';

/**
 * Named colors for tables and records. `primary` and `secondary` are the colors of the current area. The class
 * `ion-color-...` sets the background, the text color on it, and a text color for white backgrounds.
 */
export type PaletteColor =
  | 'primary'
  | 'secondary'
  | 'success'
  | 'warning'
  | 'danger'
  | 'dark'
  | 'medium'
  | 'medium-dark'
  | 'medium-light'
  | 'light'
  | `${Area}-${'primary' | 'accent'}`;
