import { computed, ModelSignal } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';

interface Way {
  format: (value: string) => string;
  parse: (text: string) => string;
  /** Shown for a date that is only half typed. */
  error: string;
  /** What is wrong with a whole text, which is then no value. */
  check?: (text: string) => string | undefined;
}

/**
 * Connects a value to a browser's own date or time input. While its text is half typed, such an input reports an empty
 * value. Then nothing may be written back into it, or the typed half would be lost.
 */
export function pickerText(value: ModelSignal<string | null>, { format, parse, error, check }: Way) {
  const shown = transformedValue<string | null, { text: string; isHalf: boolean }>(value, {
    format: (kept) => ({ text: kept ? format(kept) : '', isHalf: false }),
    parse({ text, isHalf }) {
      const message = isHalf ? error : check?.(text);
      return { value: text && !message ? parse(text) : null, error: message ? { kind: 'text', message } : undefined };
    },
  });
  return {
    text: computed(() => shown().text),
    errors: shown.parseErrors,
    read({ value: text, validity }: HTMLInputElement) {
      const before = shown();
      const isHalf = !!validity?.badInput;
      if (isHalf === before.isHalf && (isHalf || text === before.text)) return;
      shown.set({ text: isHalf ? before.text : text, isHalf });
    },
  };
}
