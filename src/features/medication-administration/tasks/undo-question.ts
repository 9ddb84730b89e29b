import { inject } from '@angular/core';
import { medicationName, nameAndStrength } from '../../../core/doses/texts';
import { dotted } from '../../../core/helpers/dotted';
import { now } from '../../../core/time/clock';
import { dueText } from '../../../core/time/due';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { STEPS } from './changes';
import { isTooLate, type StepId } from './dose-steps';
import { FacilityRulesService } from './facility-rules';
import type { MedicationTaskGraph } from './task';

/** What a log says that was corrected after its dose was given. Until then, the record of the dose stays as it is. */
function aboutLog({ medication, log, inForce, isOutdated }: MedicationTaskGraph) {
  if (!log) return undefined;
  const name = medicationName(medication, 'this medication');
  if (inForce.omitNotes)
    return `The log for ${name} says to hold it now. To record it as given again, choose "Mark Given" from its menu.`;
  return isOutdated && `By the log for ${name}, the dose is ${inForce.text} now.`;
}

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
      ...(step === 'give' ? tasks.map(aboutLog) : []),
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
