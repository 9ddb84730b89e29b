import { linkedSignal } from '@angular/core';

type Texts = ReadonlyMap<string, ReadonlySet<string>>;

/**
 * Pages follow their records silently. Whoever has read a text there must not act by it after it has changed. So this
 * remembers what a page first said about each record: the returned function has these texts, if there is another one by now.
 * `page` names what is open, which may be another resident's list in the same place. `textOf` returns `undefined` as long as
 * nothing is said yet. Records with one `keyOf` stand for each other: a new version of a prescription has new doses.
 */
export function asOpened<T>(
  records: () => readonly T[],
  page: () => string,
  { keyOf, textOf }: { keyOf: (record: T) => string; textOf: (record: T) => string | undefined },
) {
  const seen = linkedSignal<{ texts: readonly [key: string, text: string][]; page: string }, Texts>({
    source: () => ({
      texts: records().flatMap((record): [string, string][] => {
        const text = textOf(record);
        return text === undefined ? [] : [[keyOf(record), text]];
      }),
      page: page(),
    }),
    computation: ({ texts, page }, before) => {
      const known: Texts = before?.source.page === page ? before.value : new Map();
      const added = texts.filter(([key]) => !known.has(key));
      if (!added.length) return known;
      const next = new Map(known);
      for (const [key, text] of added) next.set(key, new Set([...(next.get(key) ?? []), text]));
      return next;
    },
  });
  return (record: T): readonly string[] | undefined => {
    const [before, text] = [seen().get(keyOf(record)), textOf(record)];
    return before && text !== undefined && !before.has(text) ? [...before] : undefined;
  };
}
