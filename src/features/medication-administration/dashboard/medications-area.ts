/*
 * Frames a medication page with a row of tabs and passes the page's own content through. The tabs
 * come from a constant list, filtered by feature flags and one facility setting. The page names
 * its tab through `current`, which only marks the link for that tab; the links themselves lead to
 * the paths in the list.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { IonRouterLinkWithHref } from '@ionic/angular/ion-router-link';
import { FeatureFlagId } from '../../../core/lookups/facility-flags';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmPage } from '../../../ui/components/page';

/**
 * `featureFlag` is optional: a tab without one needs no flag to be shown.
 */
interface MedicationsTab {
  label: string;
  path: string;
  featureFlag?: FeatureFlagId;
}
/** The first tab has no date in its URL and so shows today. */
const TABS = [
  { label: 'Routine', path: 'tasks' },
  { label: 'PRN', path: 'prn' },
  { label: 'Destruction', path: 'destructions', featureFlag: 'medication-destruction' },
  { label: 'Narcotics', path: 'narcotics', featureFlag: 'narcotics-count' },
  { label: 'Receiving', path: 'review', featureFlag: 'pharmacy-integration-medication-review' },
] as const satisfies readonly MedicationsTab[];
/**
 * Taken from the constant list, so a page that names a tab which isn't there fails to compile.
 */
type TabLabel = (typeof TABS)[number]['label'];

/**
 * The frame of the dashboard's medication pages, with tabs between them. Pages fill the places of `vrm-page`; their
 * `page-bar` is shown below the tabs.
 */
@Component({
  selector: 'vrm-medications-area',
  imports: [IonRouterLinkWithHref, RouterLink, VrmPage],
  template: `
    <vrm-page title="Medication Tasks">
      <ng-content select="[page-action]" ngProjectAs="[page-action]" />
      <nav page-bar class="segment-bar" aria-label="Medication Tasks">
        <div class="segment">
          @for (tab of tabs(); track tab.path) {
            <a
              routerDirection="root"
              [attr.aria-current]="tab.label === current() ? 'page' : null"
              [routerLink]="['/dashboard/medications', tab.path]"
            >
              {{ tab.label }}
            </a>
          }
        </div>
      </nav>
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
  /**
   * The parameter is typed as `MedicationsTab` because the constant's own type has no
   * `featureFlag` on the first two tabs, and reading it there wouldn't compile.
   */
  protected readonly tabs = computed(() =>
    TABS.filter((tab: MedicationsTab) => {
      if (tab.featureFlag && !this.authorization.hasFeatureFlags(tab.featureFlag)) return false;
      // Narcotics needs its flag and also the inventory count setting; the other tabs pass here.
      // The label is compared as a plain string, so renaming it in the list would silently switch
      // this condition off.
      return tab.label !== 'Narcotics' || !!this.settings()['general.medication.inventoryCount']?.value;
    }),
  );
}
