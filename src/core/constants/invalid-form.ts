/** Shown when a form with invalid fields is submitted. */
export const INVALID_FORM_MESSAGE =
  'The form could not be submitted because some fields are invalid. ' +
  'Please fix the invalid fields (typically displayed in red) and try again.';
