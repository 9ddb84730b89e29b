import { inject } from '@angular/core';
import { nameAndStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { dueText } from '../../../core/time/due';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { forWhom } from '../../../ui/people/for-whom';
import type { PrnGraph } from '../prn/prn';

/** "Harold Lindqvist, Room 104 · Loperamide 2 mg · Given 2:10 PM": the subtitle of questions about a dose. */
export function aboutPrn() {
  const ft = inject(FacilityTimeService);
  const nameOf = forWhom();
  return (prn: PrnGraph) =>
    dotted([nameOf(prn), nameAndStrength(prn.medication, 'Medication'), `Given ${dueText(prn.givenAt, ft)}`]);
}
