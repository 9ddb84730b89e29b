import { inject, signal } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { LogId, logDeletions } from '../../../store/logs/log-events';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { hasLogForm, openLogForm } from '../../logs/public/open-log-form';

/**
 * The log that a dose depends on. It is recorded before the dose, so the server has it without a link. If no dose
 * follows, it has to be deleted.
 */
export class LogForDose {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly recorded = signal<{ type: LogId; log: { id: string } } | undefined>(undefined);
  readonly current = this.recorded.asReadonly();

  async record(type: LogTypeId, residentId: string) {
    if (this.recorded() || !hasLogForm(type)) return;
    const log = await openLogForm(this.overlay, type, { residentId });
    if (log) this.recorded.set({ type, log });
  }

  /** These resolve to whether the log is gone. A log that could not be deleted stays with its dose. */
  async askToRemove() {
    return (await this.overlay.confirm('The log will be deleted.', 'Remove Log?')) && this.remove();
  }

  /** Another resident or medication must never get this log. */
  async giveUpFor(what: 'resident' | 'medication') {
    if (!this.recorded()) return true;
    const its = what === 'medication' ? 'it' : 'the medication';
    const question =
      `Changing the ${what} will discard the log that was recorded for ${its}. ` +
      `Do you want to continue with changing the ${what}?`;
    return (await this.overlay.confirm(question, 'Discard log?')) && this.remove();
  }

  /** Called if no dose follows. The user may keep the log. Resolves to `false` if it could not be deleted. */
  async settle() {
    if (!this.recorded()) return true;
    const texts = { title: 'Discard Log', primaryButtonText: 'Discard', secondaryButtonText: 'Keep' };
    const question = 'You have recorded a log. Would you like to discard it or keep it?';
    return !(await this.overlay.confirm(question, texts)) || this.remove();
  }

  private async remove() {
    const recorded = this.recorded();
    if (!recorded) return true;
    const { type, log } = recorded;
    const loading = `Deleting ${logDetails[type].name.toLowerCase()} log...`;
    const event = logDeletions['Give PRN Form'][type];
    const isGone = !!(await this.send((params) => event({ id: log.id, params }), { loading }));
    if (isGone) this.recorded.set(undefined);
    return isGone;
  }
}
