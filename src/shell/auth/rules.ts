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

/** For a password that is being chosen. A field with this rule shows how much of it is met. */
export function newPassword(path: SchemaPath<string>) {
  filled(path);
  pattern(path, REGEX_PATTERNS.PASSWORD, {
    message: ({ value }) => (/\s/.test(value()) ? 'Spaces are not allowed' : 'Something is still missing'),
  });
}

export function repeats(path: SchemaPath<string>, original: SchemaPath<string>) {
  filled(path);
  validate(path, ({ value, valueOf }) =>
    value() === valueOf(original) ? undefined : { kind: 'compare', message: 'Passwords do not match' },
  );
}

/** For a form that cannot be sent yet: leads to the first field that keeps it. */
export function injectOnInvalid() {
  const overlays = inject(OverlayService);
  return (form: FieldTree<unknown>) => {
    const fields = form()
      .errorSummary()
      .map(({ fieldTree }) => fieldTree());
    logger.info('Form invalid', { fields: fields.map(({ keyInParent }) => keyInParent()) });
    fields[0]?.focusBoundControl();
    void overlays.showToast('failure', 'Please fix the invalid fields');
  };
}
