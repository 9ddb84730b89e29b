type Area = 'dashboard' | 'residents' | 'staff' | 'communication' | 'documents' | 'organization' | 'triggers';

/**
 * Colours by name, for what a table or a record colours. `primary` and `secondary` are those of the area that the user
 * is in. The class `ion-color-…` of each brings its ground, the text on it, and an ink for white ground.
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
