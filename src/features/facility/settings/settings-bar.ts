/*
 * Links the two settings pages of the current facility and tells the segment links which one is
 * open. The links depend on the facility's record, so they are computed again when it changes.
 */
import { Component, computed, inject, input } from '@angular/core';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmSegmentLinks } from '../../../ui/components/segments';

/** The parts of the settings, in the `page-bar` place of their pages. */
@Component({
  selector: 'vrm-settings-bar',
  imports: [VrmSegmentLinks],
  template: '<vrm-segment-links label="Settings" [current]="current()" [segments]="segments()" />',
})
export class VrmSettingsBar {
  readonly current = input.required<'GENERAL' | 'NOTIFICATIONS'>();

  private readonly facility = inject(CurrentFacility).record;
  /**
   * The labels are the paths in upper case, spelled like the values of `current`.
   */
  protected readonly segments = computed(() =>
    ['general', 'notifications'].map((path) => ({
      label: path.toUpperCase(),
      link: ['/facilities', this.facility()?.id, 'settings', path],
    })),
  );
}
