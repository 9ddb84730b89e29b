import { without } from '../../../core/helpers/without';
import type { Prn } from '../../../data/entities/records';
import { emptied } from '../../../ui/forms/emptied';
import { textarea, choice, FieldsOf, dateTime, staffMember } from '../../../ui/forms/fields';
import { NO_RESPONSE, RESPONSES } from './response';
import { now, nowText } from '../../../core/time/clock';

const HOUR = 3_600_000;

/**
 * The initial time of a response: an hour after the dose, when most medications work. Until then, and from the next day
 * on, it is the current time.
 */
export function usualTime({ givenAt }: Pick<Prn, 'givenAt'>) {
  const passed = now() - Date.parse(givenAt);
  return passed > HOUR && passed < 24 * HOUR ? new Date(Date.parse(givenAt) + HOUR).toISOString() : null;
}

/**
 * The fields for a response. With `isOptional`, when the dose itself is corrected, the other fields appear only after a
 * response was chosen.
 */
export function responseFields(
  prn: Prn,
  me: string,
  mayNameOthers: boolean,
  { isOptional = false } = {},
): FieldsOf<Prn> {
  const isAnswered = !!prn.response;
  // a stored "worse" without a note doesn't require one when only the time is corrected
  const isSilent = prn.response === 'worse' && !prn.responseNotes;
  const responseBy = prn.responseBy ?? (isAnswered ? null : me);
  const details = isOptional ? { visibleWhen: ({ response }: Prn) => response } : {};
  const startOf = (value: string | null) => (isOptional && !isAnswered ? null : value);
  return {
    response: choice(isOptional ? 'Resident Response' : 'Response to PRN', RESPONSES, {
      required: !isOptional,
      hint: isOptional ? "Drug's effectiveness / Condition's development" : '',
      onChange({ response, responseNotes }, before) {
        if (!isOptional || !!response === !!before.response) return undefined;
        const details: Partial<Prn> = response
          ? { responseNotes, responseAt: nowText(), responseBy }
          : without(NO_RESPONSE, 'response');
        return emptied(before, [!!before.response, !!response], details);
      },
    }),
    responseNotes: textarea('Notes', {
      ...details,
      defaultValue: null,
      required: ({ response }) => response === 'worse' && !isSilent,
      requiredMessage: 'Required when worse is selected',
      hint: ({ response }) =>
        response === 'worse' ? 'What was the negative effect or how did the condition worsen?' : '',
    }),
    responseAt: dateTime('Response', {
      ...details,
      required: true,
      defaultValue: startOf(usualTime(prn)),
      now: !isOptional && !usualTime(prn),
      earliest: ({ givenAt }) => givenAt ?? prn.givenAt,
      latest: nowText,
    }),
    responseBy: staffMember('Response Given By', {
      ...details,
      required: true,
      defaultValue: startOf(responseBy),
      fixedValue: (record) => (mayNameOthers ? undefined : record.responseBy),
    }),
  };
}
