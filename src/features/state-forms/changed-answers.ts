/*
 * Lists in words what reads differently between two states of a form. `changedAnswers` goes
 * through the sections and has `changesIn` compare their fields, which calls itself for the rows
 * of a field with fixed rows.
 */
import { AnswerText, questionOf } from '../../ui/forms/answer-text';
import { isField, Items } from '../../ui/forms/fields';
import { isVisible } from '../../ui/forms/values';
import type { Answers } from './forms/shared-fields';
import { sectionsOf } from './sections';

/** An answer that differs between two states of a form, in words. */
export interface ChangedAnswer {
  label: string;
  /** Many questions are called "Name" or "Needs". */
  section: string;
  before: string;
  after: string;
}

const changesIn = (items: Items<Answers>, before: Answers, after: Answers, text: AnswerText): ChangedAnswer[] =>
  items.filter(isField).flatMap((field): ChangedAnswer[] => {
    const { key, kind, row, fixedRows } = field;
    // a report is sent with one save: that is no answer
    if (kind === 'hidden' || key === 'submitToLicensing' || !isVisible(field, after)) return [];
    // Fixed rows are paired by position. A row that was missing before is compared with `{}`, so
    // its answers appear as new.
    if (row && fixedRows)
      return (after[key] as Answers[]).flatMap((answers, at) =>
        changesIn(row, before[key]?.[at] ?? {}, answers, text).map((change) => ({
          ...change,
          section: answers['type'],
        })),
      );
    // The wording is compared and not the value, so two values that read the same are no change.
    const [from, to] = [before, after].map((answers) => text(field, answers).trim()) as [string, string];
    return from === to ? [] : [{ label: questionOf(field, after), section: '', before: from, after: to }];
  });

export const changedAnswers = (items: Items<Answers>, before: Answers, after: Answers, text: AnswerText) =>
  sectionsOf(items).flatMap(({ title, items: own }) =>
    changesIn(own, before, after, text).map(({ label, section, ...texts }) => {
      // The type of a row says more than the title of its section. A question without a label is
      // called by its place, and `section` is then empty so that the place isn't said twice.
      const place = section || title;
      return { ...texts, label: label || place, section: label && label !== place ? place : '' };
    }),
  );
