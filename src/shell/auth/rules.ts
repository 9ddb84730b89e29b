/*
 * Collects the validation rules and messages that the forms share, and the reaction to submitting
 * an invalid form. The rule functions are called while a form's schema is built; they register
 * validators and return nothing.
 */
import { inject } from '@angular/core';
import { email, FieldTree, pattern, required, SchemaPath, validate } from '@angular/forms/signals';
import { REGEX_PATTERNS } from '../../core/constants/patterns';
import { logger } from '../../core/logging/logger';
import { OverlayService } from '../../ui/overlay/overlay.service';

export function filled(path: SchemaPath<string>) {
  required(path, { message: 'Required' });
}

export function emailAddress(path: SchemaPath<string>) {
  filled(path);
  email(path, { message: 'Invalid email' });
}

/** For a new password. Its field lists the requirements. */
export function newPassword(path: SchemaPath<string>) {
  filled(path);
  pattern(path, REGEX_PATTERNS.PASSWORD, {
    // Used only when the pattern fails. Whitespace anywhere in the value selects the more specific
    // message.
    message: ({ value }) => (/\s/.test(value()) ? 'Spaces are not allowed' : "Doesn't meet all requirements"),
  });
}

export function repeats(path: SchemaPath<string>, original: SchemaPath<string>) {
  // An empty repeat of a filled password breaks both rules. `Required` is registered first because
  // `VrmTextField` shows only the first error.
  filled(path);
  // `valueOf` tracks the original, so changing either password compares them again.
  validate(path, ({ value, valueOf }) =>
    value() === valueOf(original) ? undefined : { kind: 'compare', message: 'Passwords do not match' },
  );
}

/** Returns a function for invalid forms: it focuses the first invalid field. */
export function injectOnInvalid() {
  // Injected here and not in the returned function, which runs on submit, outside an injection
  // context.
  const overlays = inject(OverlayService);
  return (form: FieldTree<unknown>) => {
    // Has one entry per error, so a field with two errors appears twice.
    const fields = form()
      .errorSummary()
      .map(({ fieldTree }) => fieldTree());
    logger.info('Form invalid', { fields: fields.map(({ keyInParent }) => keyInParent()) });
    fields[0]?.focusBoundControl();
    void overlays.showToast('failure', 'Please fix the invalid fields');
  };
}
