/*
 * Builds a function that turns a stored answer into the text a reader sees. The services are
 * injected once, and the returned function keeps them for later calls outside the injection
 * context. It tries the field's own `format` first, then returns an empty text for a missing
 * answer, and then words the value by its `kind`.
 */
import { inject } from '@angular/core';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { parseDateTime } from '../../core/time/facility-time';
import { formatDateTime } from '../../core/time/formats';
import { CurrentFacility } from '../../store/session/current-facility';
import type { Option } from '../../ui/controls/option';
import type { KeyedField } from '../../ui/forms/fields';
import { evaluate } from '../../ui/forms/values';
import { textFormatters } from '../../ui/pipes/formatters';
import type { Answers } from './forms/state-form';

/** Says an answer in words, for forms that are read and not filled in. Call it in an injection context. */
export function answerText() {
  const ft = inject(FacilityTimeService);
  const { staff } = inject(CurrentFacility);
  const onClock = (value: string, format: string) => formatDateTime(ft.convertDateTime(value), format);

  return (field: KeyedField, answers: Answers): string => {
    const value = answers[field.key];
    // Stands before the check for missing answers, so a field with its own format can say
    // something about an empty one.
    if (field.format) return field.format(value, answers) ?? '';
    if (value == null || value === '') return '';
    const nameOf = (id: unknown) =>
      evaluate<readonly Option[], Answers>(field.options ?? [], answers).find((option) => option.id === id)?.name;
    switch (field.kind) {
      case 'yesNo':
      case 'checkbox':
        // Labels have to be in the order yes, no: a truthy value takes the first, `false` or 0 the
        // second.
        return (field.labels ?? ['Yes', 'No'])[value ? 0 : 1];
      case 'choice':
      case 'select':
        // An id without an option is shown as it is, whereas an unknown colleague below gives an
        // empty text.
        return nameOf(value) ?? String(value);
      case 'staffMember':
        return staff().find(({ id }) => id === value)?.name ?? '';
      case 'phone':
        return textFormatters.phoneNumber(value) || value;
      case 'calendarDate':
        // Stays in UTC, because moving a date without a time to another clock could shift it by a
        // day.
        return formatDateTime(parseDateTime(value).toUTC(), 'DATE_MED');
      case 'facilityDate':
        return onClock(value, 'DATE_MED');
      case 'dateTime':
        return onClock(value, 'MED_MONTH_DAY_YEAR_TIME');
      case 'number':
        return [value, evaluate(field.unit, answers)].filter((part) => part !== undefined).join(' ');
      case 'custom':
        // A number is a height in inches: 70 gives 5 feet and 10 inches.
        return typeof value === 'number'
          ? textFormatters.feetInches({ feet: Math.floor(value / 12), inches: value % 12 })
          : textFormatters.fullAddress(value);
      default:
        return String(value);
    }
  };
}
