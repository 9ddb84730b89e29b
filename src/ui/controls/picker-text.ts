import { computed, ModelSignal } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';

interface Way {
  format: (value: string) => string;
  parse: (text: string) => string;
  /** Said of half a date. */
  error: string;
}

/**
 * What a browser's own field for dates or times holds. While half of it is typed, the field says that it is empty; then
 * nothing may be written back into it, or that half would vanish.
 */
export function pickerText(value: ModelSignal<string | null>, { format, parse, error }: Way) {
  const shown = transformedValue<string | null, { text: string; isHalf: boolean }>(value, {
    format: (kept) => ({ text: kept ? format(kept) : '', isHalf: false }),
    parse: ({ text, isHalf }) => ({
      value: text && !isHalf ? parse(text) : null,
      error: isHalf ? { kind: 'half', message: error } : undefined,
    }),
  });
  return {
    text: computed(() => shown().text),
    read({ value: text, validity }: HTMLInputElement) {
      const before = shown();
      const isHalf = !!validity?.badInput;
      if (isHalf === before.isHalf && (isHalf || text === before.text)) return;
      shown.set({ text: isHalf ? before.text : text, isHalf });
    },
  };
}
