import { wholeDose } from '../../../core/doses/dose-lines';
import { AnswerText, questionOf } from '../../../ui/forms/answer-text';
import { isField, type Items } from '../../../ui/forms/fields';
import type { Doubt } from './doubts';
import { takesBack } from './medication-form.texts';
import { PRN_FIELDS, type Prescription } from './prescription';

interface Versions {
  today: Prescription;
  /** A change that is planned to begin before this one. */
  planned: Prescription;
  /** When the planned change begins, and when this one does. */
  days: readonly [from: string, until: string];
}

/** Every change has a picture and a date of its own, and none is planned for what is taken as needed. */
const OWN: readonly string[] = ['script', 'startDate', ...PRN_FIELDS];

const dosesOf = (version: Prescription) => version.schedules.map((one) => wholeDose(one, version)).join('; ');

/**
 * What a planned change has changed, and what its successor takes back: the form shows what applies today, and its user may
 * not think of the other change.
 */
export function takenBack(
  record: Prescription,
  { today, planned, days }: Versions,
  items: Items<Prescription>,
  textOf: AnswerText,
): Doubt[] {
  const versions = [record, today, planned];
  const found = items
    .filter(isField)
    .filter(({ key, kind }) => kind !== 'hidden' && !OWN.includes(key))
    .flatMap((field) => {
      const isDose = field.key === 'schedules';
      const [now, before, later] = versions.map((one) => (isDose ? dosesOf(one) : textOf(field, one)));
      const label = isDose ? 'Dose' : questionOf(field, record);
      return now === before && later !== before ? { key: field.key, label, later, now } : [];
    });
  if (!found.length) return [];
  const texts = { title: 'Take Back the Planned Change?', goOn: 'Take It Back', goBack: 'Go Back' };
  return [{ ...texts, message: takesBack(days, found), field: [found[0]!.key], about: found }];
}
