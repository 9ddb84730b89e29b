/*
 * Wraps a set of dashboard pages in one `vrm-page` and hands the projected content on to its
 * slots. The caller names the current tab, while the list of tabs is derived from the settings of
 * the current facility.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MEDICATION_PAGES } from '../../../ui/components/dashboard-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmPage } from '../../../ui/components/page';
import { VrmSegmentLinks } from '../../../ui/components/segments';

/**
 * The frame of the dashboard's medication pages, with tabs between them. Pages fill the places of `vrm-page`; their
 * `page-bar` is shown below the tabs.
 */
@Component({
  selector: 'vrm-medications-area',
  imports: [VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page title="Medication Tasks">
      <ng-content select="[page-action]" ngProjectAs="[page-action]" />
      <vrm-segment-links page-bar label="Medication Tasks" [current]="current()" [segments]="tabs()" />
      <ng-content select="[page-bar]" ngProjectAs="[page-bar]" />
      <ng-content />
      <ng-content select="[page-footer]" ngProjectAs="[page-footer]" />
      <ng-content select="[page-floating]" ngProjectAs="[page-floating]" />
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmMedicationsArea {
  readonly current = input.required<(typeof MEDICATION_PAGES)[number]['label']>();

  private readonly settings = inject(CurrentFacility).settings;
  /**
   * Recomputed when the facility's settings change. The "Narcotics" tab stays only if
   * `general.medication.inventoryCount` has a truthy value; a setting that is missing counts as
   * off, so the tab is left out.
   */
  protected readonly tabs = computed(() => {
    const isCounting = !!this.settings()['general.medication.inventoryCount']?.value;
    return MEDICATION_PAGES.filter(({ label }) => label !== 'Narcotics' || isCounting);
  });
}
