import { Component, computed, inject, input } from '@angular/core';
import { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPage } from '../../../ui/components/page';
import { Segment, VrmSegmentLinks } from '../../../ui/components/segments';

interface MedicationsTab extends Segment {
  featureFlag?: FeatureFlagId;
}
const AREA = '/dashboard/medications';
/** The first tab has no date in its URL and so shows today. */
const TABS = [
  { label: 'Routine', link: `${AREA}/tasks` },
  { label: 'PRN', link: `${AREA}/prn` },
  { label: 'Destruction', link: `${AREA}/destructions`, featureFlag: 'medication-destruction' },
  { label: 'Narcotics', link: `${AREA}/narcotics`, featureFlag: 'narcotics-count' },
  { label: 'Receiving', link: `${AREA}/review`, featureFlag: 'pharmacy-integration-medication-review' },
] as const satisfies readonly MedicationsTab[];
type TabLabel = (typeof TABS)[number]['label'];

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
  readonly current = input.required<TabLabel>();

  private readonly authorization = inject(PermissionService);
  private readonly settings = inject(CurrentFacility).settings;
  protected readonly tabs = computed(() =>
    TABS.filter((tab: MedicationsTab) => {
      if (tab.featureFlag && !this.authorization.hasFeatureFlags(tab.featureFlag)) return false;
      return tab.label !== 'Narcotics' || !!this.settings()['general.medication.inventoryCount']?.value;
    }),
  );
}
