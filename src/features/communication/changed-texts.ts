import { linkedSignal } from '@angular/core';

interface Text {
  id: string;
  subject: string;
  body: string;
}

const textOf = ({ subject, body }: Text) => `${subject}\n${body}`;

/** Finds announcements whose text has changed since they were first shown: their reader may know only the earlier one. */
export function changedTexts(shown: () => readonly Text[]) {
  const first = linkedSignal<readonly Text[], ReadonlyMap<string, string>>({
    source: shown,
    computation: (all, before) =>
      new Map([...all.map((one) => [one.id, textOf(one)] as const), ...(before?.value ?? [])]),
  });
  return (one: Text) => first().get(one.id) !== textOf(one);
}
