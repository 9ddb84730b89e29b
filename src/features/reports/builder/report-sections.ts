import { Component, computed, input, output, signal } from '@angular/core';
import { VrmToggleItemComponent } from '../../../ui/controls/toggle-item';
import type { ResidentReportConfig } from '../template/report-configs';
import { VrmReportOptions } from './report-options';

/** Shorter lists are shown whole. */
const FEW = 4;

/** The sections of a report, each with its own options and sections. They are written into the config. */
@Component({
  selector: 'vrm-report-sections',
  imports: [VrmReportOptions, VrmToggleItemComponent],
  template: `
    @for (section of shown(); track section.id) {
      <vrm-toggle-item button [checked]="section.isActive" (checkedChange)="section.isActive = $event; changed.emit()">
        {{ section.name }}
      </vrm-toggle-item>
      @if (section.isActive && (section.options?.length || section.subReports?.length)) {
        <div class="inner">
          <vrm-report-options [config]="section" (changed)="changed.emit()" />
          <vrm-report-sections [sections]="section.subReports ?? []" (changed)="changed.emit()" />
        </div>
      }
    }
    @if (hidden(); as count) {
      <button type="button" class="button button-quiet" (click)="isOpen.set(true)">{{ count }} more</button>
    }
  `,
  styles: `
    vrm-toggle-item {
      min-height: 48px;
      padding: 0;
    }
    .inner {
      padding: 0 0 var(--vrm-2) var(--vrm-4);
    }
    .button {
      padding: 0;
    }
  `,
})
export class VrmReportSections {
  readonly sections = input.required<readonly ResidentReportConfig[]>();
  readonly changed = output();

  protected readonly isOpen = signal(false);
  /** Those that were on when the list was opened stay, also when they are switched off. */
  protected readonly shown = computed(() => {
    const all = this.sections();
    if (this.isOpen() || all.length <= FEW) return all;
    return all.filter(({ isActive }, index) => isActive || index < FEW - 1);
  });
  protected readonly hidden = computed(() => this.sections().length - this.shown().length);
}
