import { ModelSignal } from '@angular/core';
import { transformedValue } from '@angular/forms/signals';
import { readCommas } from '../../core/doses/exact';

/** The text in a field for an amount. It stays as it is typed: "1,1" is 1.1, but may go on as "1,125". */
export const typedAmount = (value: ModelSignal<string | null>) =>
  transformedValue<string | null, string>(value, {
    format: (amount) => amount ?? '',
    parse: (typed) => ({ value: readCommas(typed.trim()) }),
  });
