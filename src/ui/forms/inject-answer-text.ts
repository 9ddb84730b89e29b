/*
 * Binds `answerTexts` to the facility's time and a staff name lookup; call it only in an injection
 * context.
 */
import { inject } from '@angular/core';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import { CurrentFacility } from '../../store/session/current-facility';
import { answerTexts } from './answer-text';

export function injectAnswerText() {
  const { staff } = inject(CurrentFacility);
  return answerTexts(inject(FacilityTimeService), (who) => staff().find(({ id }) => id === who)?.name);
}
