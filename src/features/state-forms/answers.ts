import type { DocumentRecord } from '../../data/entities/records';
import { identified, isSame } from '../../core/helpers/merged';
import { without } from '../../core/helpers/without';
import type { AnswerText } from '../../ui/forms/answer-text';
import { isField, type Item, Items } from '../../ui/forms/fields';
import { cleaned, evaluate, isEmpty, valuesOf } from '../../ui/forms/values';
import { Answers, emptyAddress } from './forms/shared-fields';

/** Postal codes are stored as numbers, except where that would lose a zero. */
const toNumber = (code: string | null) => (code && String(Number(code)) === code ? Number(code) : code || null);
const toText = (code: unknown) => (code == null ? null : String(code));

function withPostalCode(answers: Answers, convert: (code: any) => unknown): Answers {
  return 'postalCode' in answers ? { ...answers, postalCode: convert(answers['postalCode']) } : answers;
}

const isAddress = (value: unknown) => !!value && typeof value === 'object' && !Array.isArray(value);

type FilledIn = Pick<DocumentRecord, 'initialFormData' | 'formData' | 'status'> & {
  participants: readonly { signedAt: string | null }[];
};

/** Whether somebody relies on the form as it is. Until then, it says of resident and facility what the records say. */
const isSettled = ({ status, participants }: Pick<FilledIn, 'status' | 'participants'>) =>
  status === 'complete' || participants.some(({ signedAt }) => signedAt);

/**
 * Without the facts about resident and facility that the form shows and nobody can change there. Allergies are known from the
 * records as well: an empty answer would tell a hospital that there are none.
 */
export function withoutFacts(items: Items<Answers>, answers: Answers): Answers {
  const facts = items.flatMap((item) => {
    if (!isField(item)) return [];
    const isShown = item.kind === 'readOnly' || item.kind === 'hidden';
    const isFact = isShown && /^(facility|resident)_/.test(item.key);
    return isFact || (item.key === 'allergies' && isEmpty(answers[item.key])) ? item.key : [];
  });
  return without(answers, ...facts);
}

/** The stored answers that still count. */
export const storedAnswers = (items: Items<Answers>, document: FilledIn): Answers =>
  isSettled(document) ? (document.formData ?? {}) : withoutFacts(items, document.formData ?? {});

/** What the form shows: the stored answers, and what is known already where there is none. */
export function shownAnswers(items: Items<Answers>, document: FilledIn) {
  const stored = storedAnswers(items, document);
  // a choice that was emptied stays empty: a missing one would start with its default again
  const emptied = items.flatMap((item) =>
    isField(item) && item.kind === 'staffMember' && stored[item.key] === null ? [[item.key, '']] : [],
  );
  const known = { ...document.initialFormData, ...stored, ...Object.fromEntries(emptied) };
  const answers = Object.fromEntries(
    Object.entries(known)
      // an empty list would keep the rows that a form starts with from showing
      .filter(([, value]) => !(Array.isArray(value) && !value.length))
      .map(([key, value]) => [
        key,
        isAddress(value)
          ? withPostalCode({ ...emptyAddress, ...(value as object) }, toText)
          : Array.isArray(value)
            ? identified(value)
            : value,
      ]),
  );
  // a report is sent with one save only
  delete answers['submitToLicensing'];
  return withPostalCode(answers, toText);
}

/** Below an answer that differs from the records, the form says what they say: they may have been corrected since. */
export const withRecordHints = (items: Items<Answers>, text: AnswerText, shown: () => Answers, known: () => Answers) =>
  items.map((item): Item => {
    // all others would be drawn again at each keystroke
    if (!isField(item) || isEmpty(known()[item.key])) return item;
    const hint = (answers: Answers) => {
      const record = text(item, known());
      return record && record !== text(item, shown())
        ? `The resident's record says: ${record}`
        : evaluate(item.hint ?? '', answers);
    };
    return { ...item, hint };
  });

/** The questions that two states of a form answer differently. */
export function changedQuestions(items: Items<Answers>, before: FilledIn, after: FilledIn) {
  const read = (document: FilledIn) => cleaned(items, valuesOf(items, shownAnswers(items, document)));
  const [was, now] = [read(before), read(after)];
  return Object.keys(now).filter((key) => !isSame(was[key], now[key]));
}

/**
 * What a save sends. The server keeps nothing but this, so all answers that were not edited here are those that are stored
 * now, exactly as they are stored.
 */
export function answersToSave(record: Answers, edited: Answers, stored: Answers): Answers {
  const answers = withPostalCode({ ...record }, toNumber);
  for (const [key, value] of Object.entries(answers))
    if (isAddress(value)) answers[key] = withPostalCode(value, toNumber);
  for (const [key, value] of Object.entries(stored)) {
    const isFilledIn = isEmpty(value) && !isEmpty(answers[key]);
    if (!(key in edited) && !isFilledIn) answers[key] = value;
  }
  if ('submitToLicensing' in answers) answers['submitToLicensing'] = false;
  return answers;
}
