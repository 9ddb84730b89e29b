import { inject, signal } from '@angular/core';
import { logDetails, LogTypeId } from '../../../core/logs/log-types';
import { LogId, logDeletions } from '../../../store/medication-logs/logs/log-events';
import { sender } from '../../../ui/forms/send';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { hasLogForm, openLogForm } from '../../logs/public/open-log-form';

/**
 * The log that a dose depends on, recorded before the dose itself is. The server has it from then on, linked to nothing:
 * it has to go again when no dose follows from it.
 */
export class LogForDose {
  private readonly overlay = inject(OverlayService);
  private readonly send = sender();
  private readonly recorded = signal<{ type: LogId; log: { id: string } } | undefined>(undefined);
  /** Two quick taps open one form, not two. */
  private isOpen = false;
  readonly current = this.recorded.asReadonly();

  async record(type: LogTypeId, residentId: string) {
    if (this.recorded() || this.isOpen || !hasLogForm(type)) return;
    this.isOpen = true;
    const log = await openLogForm(this.overlay, type, { residentId });
    this.isOpen = false;
    if (log) this.recorded.set({ type, log });
  }

  /** Answers whether it is gone. A log that could not be deleted stays with its dose. */
  async remove() {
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
