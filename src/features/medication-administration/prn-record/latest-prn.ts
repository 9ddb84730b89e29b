import { computed, inject, Signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PrnGraph } from '../prn/prn';
import { PrnVMSelectors } from '../prn/prn.selectors';

/** A dose as it stands now: while a form about it is open, a colleague may say something about it, too. */
export function latestPrn(prn: Signal<PrnGraph>) {
  const byId = inject(Store).selectSignal(PrnVMSelectors.selectPrnVMsById);
  return computed(() => byId()[prn().id] ?? prn());
}
