import { inject, Injectable } from '@angular/core';
import { isHeldAt } from '../../../core/doses/pauses';
import { prescribedAt } from '../../../core/doses/prescribed';
import { isSameDrug } from '../../../core/doses/same-drug';
import { medicationStrength, shownName } from '../../../core/doses/texts';
import { fullName } from '../../../core/helpers/person-names';
import { nowText } from '../../../core/time/clock';
import type { Medication, Resident } from '../../../data/entities/records';
import { ServiceClient } from '../../../data/server/service';
import { type PrescriptionVersion, WITH_SCHEDULES } from '../../../store/medications/prescriptions';
import { html } from '../../../ui/components/html';
import { OverlayService } from '../../../ui/overlay/overlay.service';

type Named = Partial<Pick<Medication, 'brandName' | 'genericName' | 'rxcui'>>;
interface Options {
  /** The prescription that is resumed: it doesn't stand in its own way. */
  batchId?: string;
  /** Those that the user wants to have beside it, by `batchId`. Whatever they confirm here is added. */
  known?: Set<string>;
  /** When it begins: others may have ended by then. Without it, it begins now. */
  from?: string | number | null;
  /** What to do if it is the same prescription. */
  hint?: string;
}

/** Asks before a resident is given one drug from two prescriptions. */
@Injectable({ providedIn: 'root' })
export class AlreadyPrescribed {
  private readonly client = inject(ServiceClient);
  private readonly overlay = inject(OverlayService);

  /** Resolves to `false` if the user declines, or if nobody can tell what else is prescribed. */
  async mayPrescribe(residentId: string, drug: Named, { batchId, known = new Set(), from, hint = '' }: Options = {}) {
    const end = this.overlay.busy('Checking other prescriptions...');
    try {
      const taken = (await this.taken(residentId, from ?? nowText()).finally(end)).filter(
        (one) => one.batchId !== batchId && !known.has(one.batchId) && isSameDrug(one, drug),
      );
      if (!taken.length) return true;
      const names = taken.map((one) => {
        const drug = html`<b translate="no">${shownName(one)} ${medicationStrength(one)}</b>`;
        return isHeldAt(one, nowText()) ? `${drug} (on hold)` : drug;
      });
      const name = fullName(taken[0]!.resident);
      const who = name ? html`<span translate="no">${name}</span>` : 'This resident';
      const question = [
        `${who} already has a prescription for ${names.join(' and ')}. With this one, both would be given.`,
        ...(hint ? [hint] : []),
      ];
      const texts = { title: 'Already Prescribed', goOn: 'Give Both', goBack: 'Go Back' };
      if (!(await this.overlay.mayGoOn(question.map((text) => `<p>${text}</p>`).join(''), texts))) return false;
      for (const one of taken) known.add(one.batchId);
      return true;
    } catch (error) {
      const message = 'Other prescriptions of this resident could not be checked. Nothing was saved.';
      await this.overlay.showErrorMessage(error, { message });
      return false;
    }
  }

  /** What the resident takes then or later, also if it is on hold, by its newest version. */
  private async taken(residentId: string, from: string | number) {
    const $eager = { ...WITH_SCHEDULES, resident: true };
    const query = { residentId, active: true, statusId: { $ne: 'dc' }, $limit: 100, $eager };
    const { data } = (await this.client.service('medications').find({ query })) as {
      data: (PrescriptionVersion & { resident?: Resident })[];
    };
    return data.filter((one) => {
      const { isInForce, planned } = prescribedAt([one], from)!;
      return isInForce || planned.length > 0;
    });
  }
}
