import { isField, Items } from '../../ui/forms/fields';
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
      if (kind === 'readOnly' || kind === 'hidden' || !isVisible(field, answers)) return { all: 0, open: 0 };
      if (!row) return { all: 1, open: kind !== 'checkbox' && isBlank(answers[key]) ? 1 : 0 };
      const rows = ((answers[key] ?? []) as Answers[]).map((one) => countAnswers(row, one));
      if (fixedRows) return total(rows);
      // a list counts as a whole: nobody has to fill in all that it has room for
      return { all: 1, open: rows.every(({ all, open }) => all === open) ? 1 : 0 };
    }),
  );
}

/** An address has a country from the start. */
const isBlank = (value: unknown) =>
  isEmpty(value) || (typeof value === 'object' && 'address1' in value! && isEmpty((value as Answers)['address1']));
