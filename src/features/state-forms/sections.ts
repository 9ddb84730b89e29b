import { isField, Items, KeyedField } from '../../ui/forms/fields';
import { evaluate, isEmpty, isVisible } from '../../ui/forms/values';
import type { Answers } from './forms/shared-fields';

export interface FormSection {
  title: string;
  items: Items<Answers>;
}

/** A long form by its headings. What stands before the first one gets a heading, too. */
export function sectionsOf(items: Items<Answers>): FormSection[] {
  const sections: { title: string; items: (typeof items)[number][] }[] = [];
  for (const item of items) {
    if (!isField(item) && item.kind === 'section') {
      sections.push({ title: evaluate(item.text, {}), items: [] });
      continue;
    }
    if (!sections.length) sections.push({ title: '', items: [] });
    sections.at(-1)!.items.push(item);
  }
  const [first] = sections;
  if (first && !first.title)
    first.title = countAnswers(first.items, {}).all ? 'General Information' : 'About This Form';
  return sections;
}

export interface AnswerCount {
  all: number;
  open: number;
}
const total = (counts: readonly AnswerCount[]): AnswerCount => ({
  all: counts.reduce((sum, { all }) => sum + all, 0),
  open: counts.reduce((sum, { open }) => sum + open, 0),
});

/** How many questions a form asks, and how many of them have no answer yet. A box that is not ticked is an answer. */
export function countAnswers(items: Items<Answers>, answers: Answers): AnswerCount {
  return total(
    items.filter(isField).map((field): AnswerCount => {
      const { kind, key, row, fixedRows } = field;
      if (!isAsked(field, answers)) return { all: 0, open: 0 };
      if (!row) return { all: 1, open: kind !== 'checkbox' && isBlank(answers[key]) ? 1 : 0 };
      const given = (answers[key] ?? (fixedRows ? field.defaultValue : [])) as Answers[];
      const rows = given.map((one) => countAnswers(row, one));
      if (fixedRows) return total(rows);
      // a list counts as a whole: nobody has to fill in all that it has room for
      return { all: 1, open: rows.every(({ all, open }) => all === open) ? 1 : 0 };
    }),
  );
}

const isAsked = (field: KeyedField, answers: Answers) =>
  field.kind !== 'readOnly' && field.kind !== 'hidden' && isVisible(field, answers);

/** A box that is not ticked is no answer here. */
function hasAnswer(field: KeyedField, answers: Answers): boolean {
  if (!isAsked(field, answers)) return false;
  const { key, kind, row } = field;
  if (row)
    return ((answers[key] ?? []) as Answers[]).some((one) => row.filter(isField).some((of) => hasAnswer(of, one)));
  return kind === 'checkbox' ? !!answers[key] : !isBlank(answers[key]);
}

/** The titles of sections in which nothing is answered. Nobody misses comments. */
export function emptySections(items: Items<Answers>, answers: Answers) {
  const titles = sectionsOf(items).flatMap(({ title, items: own }) => {
    const asked = own.filter(isField).filter((field) => isAsked(field, answers));
    const isEmptySection = asked.some(({ key }) => key !== 'comments') && !asked.some((one) => hasAnswer(one, answers));
    return isEmptySection ? [title] : [];
  });
  return [...new Set(titles)];
}

/** An address has a country from the start. */
const isBlank = (value: unknown) =>
  isEmpty(value) || (typeof value === 'object' && 'address1' in value! && isEmpty((value as Answers)['address1']));
