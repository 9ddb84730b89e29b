/*
 * Explains the overview in a dialog, with sample cards built from the same rows as the real ones.
 * Labels and icons are looked up by name in ISSUES and PROGRESS, so a change there reaches the
 * guide by itself. Only the numbers are set here, and nothing is requested.
 */
import { Component, inject } from '@angular/core';
import { VrmIcon } from '../../ui/components/icon';
import { VrmStateLabelComponent } from '../../ui/components/state-label';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { CountMetric, VrmCountMetricCardComponent } from './cards/count-card';
import { ProgressMetric, VrmLinearProgressMetricCardComponent } from './cards/progress-card';
import { ISSUES, PROGRESS } from './counts';

/** The card of the page with a sample number. It leads nowhere. */
function sampleCount(name: (typeof ISSUES)[number]['count']): CountMetric {
  // A row with this name has to exist. The type allows each count a card may show, whether or not
  // ISSUES lists it, so after removing a row the compiler stays silent and this line throws when
  // the dialog is created.
  const { label, icon, isOfRange } = ISSUES.find(({ count }) => count === name)!;
  return { label, icon, value: 1, basedOnDateRange: isOfRange };
}
function sampleProgress(
  name: (typeof PROGRESS)[number]['progress'],
  ofToday: [number, number],
  ofNow: [number, number],
): ProgressMetric {
  const { label, icon } = PROGRESS.find(({ progress }) => progress === name)!;
  // Without "as const", 'percent' would widen to string and no longer fit the type of the
  // fraction.
  const bar = (text: string, [value, total]: [number, number]) =>
    ({ label: text, fractionType: 'percent', value, total }) as const;
  return { label, icon, metric: [bar('As of Today', ofToday), bar('As of Now', ofNow)] };
}

/** Explains the overview with samples of its cards. */
@Component({
  selector: 'vrm-help-guide',
  imports: [
    VrmCountMetricCardComponent,
    VrmIcon,
    VrmLinearProgressMetricCardComponent,
    VrmModalFrame,
    VrmStateLabelComponent,
  ],
  host: { class: 'ion-page' },
  templateUrl: './help-guide.html',
  styles: `
    article {
      display: grid;
      gap: var(--vrm-3);
    }
    h2 {
      margin-top: var(--vrm-4);
      font: var(--vrm-title);
    }
    h3 {
      margin-top: var(--vrm-2);
      font: var(--vrm-label);
    }
    p vrm-icon {
      width: 18px;
      height: 18px;
      color: var(--vrm-accent-ink);
      vertical-align: -3px;
    }
  `,
})
export default class VrmHelpGuideComponent {
  private readonly shown = inject(VerimoModal);

  /**
   * The bars read 25 % for the whole day and 100 % for what was due so far.
   */
  protected readonly medicationTasks = sampleProgress('medicationTasks', [1, 4], [1, 1]);
  protected readonly careTasks = sampleProgress('careTasks', [2, 4], [3, 4]);
  protected readonly missedMedications = sampleCount('missedMedicationTasks');
  protected readonly missedPrnResponses = sampleCount('missedPrns');
  protected readonly lowMedications = sampleCount('lowMedication');

  protected dismiss() {
    this.shown.close();
  }
}
