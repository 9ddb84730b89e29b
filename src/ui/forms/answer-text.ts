/*
 * Turns stored answers into text by the kind of their field. `answerTexts` binds the facility's
 * clock and the staff lookup once and returns a function for single fields. For rows, that
 * function and `rowText` call each other, so a row's fields are worded by the same rules as those
 * outside.
 */
import { FacilityTime, parseDateTime } from '../../core/time/facility-time';
import { formatDateTime } from '../../core/time/formats';
import type { Option } from '../controls/option';
import { textFormatters } from '../pipes/formatters';
import { isField, KeyedField } from './fields';
import { evaluate, isVisible, Values } from './values';

/** A day with a time can do without a label, because its two inputs have their own. */
export const questionOf = ({ label, kind }: KeyedField, answers: Values) =>
  evaluate(label, answers) || (kind === 'dateTime' ? 'Date and Time' : '');

export type AnswerText = (field: KeyedField, answers: Values) => string;

/** Says an answer in words, for forms that are read and not filled in. `staffName` finds a member of staff by their id. */
export function answerTexts(ft: FacilityTime, staffName: (id: string) => string | undefined): AnswerText {
  const onClock = (value: string, format: string) => formatDateTime(ft.convertDateTime(value), format);

  const text: AnswerText = (field, answers) => {
    const value = answers[field.key];
    // A field's own format comes first, even before the test for empty, so it has to cope with a
    // missing value.
    if (field.format) return field.format(value, answers) ?? '';
    // 0 and false are answers and go on: a `yesNo` of false becomes "No".
    if (value == null || value === '') return '';
    const optionName = (id: unknown) =>
      evaluate<readonly Option[], Values>(field.options ?? [], answers).find((option) => option.id === id)?.name;
    switch (field.kind) {
      case 'yesNo':
      case 'checkbox':
        return (field.labels ?? ['Yes', 'No'])[value ? 0 : 1];
      case 'choice':
      case 'select':
        // An id that is no longer among the options is shown as it is.
        return optionName(value) ?? String(value);
      case 'staffMember':
        return staffName(value) ?? '';
      case 'phone':
        return textFormatters.phoneNumber(value) || value;
      case 'calendarDate':
        // Read in UTC, because a calendar date has no time zone: midnight UTC on March 10 would be
        // March 9 on a clock in Los Angeles.
        return formatDateTime(parseDateTime(value).toUTC(), 'DATE_MED');
      case 'facilityDate':
        return onClock(value, 'DATE_MED');
      case 'dateTime':
        return onClock(value, 'MED_MONTH_DAY_YEAR_TIME');
      case 'number':
        return [value, evaluate(field.unit, answers)].filter((part) => part !== undefined).join(' ');
      case 'rows':
        return (value as Values[])
          .map((row) => rowText(field, row))
          .filter(Boolean)
          .join('; ');
      case 'custom':
        // A number is a height in inches: 70 gives 5 feet and 10 inches. Other values are taken
        // for an address.
        return typeof value === 'number'
          ? textFormatters.feetInches({ feet: Math.floor(value / 12), inches: value % 12 })
          : textFormatters.fullAddress(value);
      default:
        return String(value);
    }
  };
  // Conditions for visibility are evaluated against the row's own answers, not those of the whole
  // form. Empty texts are dropped, so no stray commas remain.
  const rowText = ({ row }: KeyedField, answers: Values) =>
    row!
      .filter(isField)
      .filter((field) => field.kind !== 'hidden' && isVisible(field, answers))
      .map((field) => text(field, answers))
      .filter(Boolean)
      .join(', ');
  return text;
}
