import { inject } from '@angular/core';
import { nameAndStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { now } from '../../../core/time/clock';
import { dueText } from '../../../core/time/due';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { STEPS } from './changes';
import { isTooLate, type StepId } from './dose-steps';
import { FacilityRulesService } from './facility-rules';
import type { MedicationTaskGraph } from './task';

/** Asks before the latest step of doses is taken back. */
export function undoQuestion() {
  const ft = inject(FacilityTimeService);
  const overlay = inject(OverlayService);
  const rules = inject(FacilityRulesService);
  return (step: StepId, tasks: readonly MedicationTaskGraph[], isBulk = false) => {
    const { title, adjective } = STEPS[step].undoes;
    const current = rules.at(now());
    const staysPrepared = step === 'give' && tasks.some((task) => STEPS.give.undoes.back(task).currentState === 'pop');
    const message = [
      `${isBulk ? `All ${adjective} medication tasks` : `This ${adjective} medication task`} will be undone.`,
      tasks.some((task) => isTooLate(task, current)) &&
        `The time for giving is over, so you can't record ${isBulk ? 'them' : 'it'} again.`,
      staysPrepared &&
        `${isBulk ? 'They stay' : 'It stays'} prepared. If nothing was taken out of the package, undo "Prep", too.`,
      'If this is not what you want, click "No"',
    ];
    // after a failure, a second tap may find that the dose was given after all
    const names = tasks.map(({ medication }) => nameAndStrength(medication, 'This medication')).join(', ');
    const subtitle = dotted([names, `Due ${dueText(tasks[0]!.scheduledFor, ft)}`]);
    return overlay.confirm(message.filter(Boolean).join(' '), { title: isBulk ? title.many : title.one, subtitle });
  };
}
