import { computed, inject, Signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PrnGraph } from '../prn/prn';
import { PrnVMSelectors } from '../prn/prn.selectors';

/** Follows a dose in the store, because a colleague may change it while a form is open. */
export function latestPrn(prn: Signal<PrnGraph>) {
  const byId = inject(Store).selectSignal(PrnVMSelectors.selectPrnVMsById);
  return computed(() => byId()[prn().id] ?? prn());
}
