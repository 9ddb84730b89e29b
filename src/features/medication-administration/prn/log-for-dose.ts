import { inject, signal } from '@angular/core';
import type { LogTypeId } from '../../../core/logs/log-types';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { TaskLogs } from '../../logs/public/task-logs';

/**
 * The log that a dose depends on. It is recorded before the dose, so the server has it without a link. If no dose
 * follows, it has to be deleted.
 */
export class LogForDose {
  private readonly overlay = inject(OverlayService);
  private readonly logs = inject(TaskLogs);
  private readonly recorded = signal<{ type: LogTypeId; log: { id: string } } | undefined>(undefined);
  readonly current = this.recorded.asReadonly();

  async record(type: LogTypeId, residentId: string) {
    if (this.recorded()) return;
    const log = await this.logs.record({ type, residentId });
    if (log) this.recorded.set({ type, log });
  }

  /** These resolve to whether the log is gone. A log that could not be deleted stays with its dose. */
  async askToRemove() {
    return (
      (await this.overlay.confirm('The log will be deleted.', { title: 'Remove Log?', danger: true })) && this.remove()
    );
  }

  /** Another resident or medication must never get this log. */
  async giveUpFor(what: 'resident' | 'medication') {
    if (!this.recorded()) return true;
    const its = what === 'medication' ? 'it' : 'the medication';
    const question = `Changing the ${what} will discard the log that was recorded for ${its}.`;
    const texts = { title: 'Discard log?', goOn: 'Discard', goBack: 'Keep' };
    return (await this.overlay.mayGoOn(question, texts)) && this.remove();
  }

  /**
   * Called if no dose follows. The user may keep the log, which is the filled button: whoever taps before reading loses
   * nothing. Resolves to `false` if they stay, or it could not be deleted.
   */
  async settle() {
    if (!this.recorded()) return true;
    const texts = { title: 'Discard Log', primaryButtonText: 'Keep', secondaryButtonText: 'Discard' };
    const question = 'You have recorded a log. Would you like to discard it or keep it?';
    const isKept = await this.overlay.ask(question, texts);
    return isKept === false ? this.remove() : !!isKept;
  }

  private async remove() {
    const recorded = this.recorded();
    if (!recorded) return true;
    const isGone = await this.logs.remove(recorded, { screen: 'Give PRN Form' });
    if (isGone) this.recorded.set(undefined);
    return isGone;
  }
}
