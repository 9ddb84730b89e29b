/*
 * Shows a single as-needed dose and lets the user edit it, record a response or delete it. The id
 * in the URL drives both sides: the loader fetches the dose with its related records into the
 * store, and the page reads it from there by the same id. Changes made through the forms therefore
 * appear without passing anything back to the page.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { shownName } from '../../../../core/doses/texts';
import { pageParam } from '../../../../data/loading/current-page';
import { loader } from '../../../../data/loading/loader';
import { logOfTask } from '../../../../store/medication-administration/medication-pass';
import { PrnMarDetailPageActions as events } from '../../../../store/medication-administration/prns';
import { ResidentsSelectors } from '../../../../store/residents/residents';
import { VrmInfoCardComponent } from '../../../../ui/cards/info-card';
import { VrmIcon } from '../../../../ui/components/icon';
import { VrmLoadState } from '../../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../../ui/components/placeholder';
import { VrmPermissionDirective } from '../../../../ui/directives/permission';
import { VrmLoadingPlaceholderComponent } from '../../../../ui/lists/loading-placeholder';
import { OverlayService } from '../../../../ui/overlay/overlay.service';
import { VrmResidentFrame } from '../../../../ui/people/resident-frame';
import { VrmRecordEntry } from '../../../../ui/record/record-entry';
import { VrmRecordResident } from '../../../../ui/record/record-resident';
import { VrmPillComponent } from '../../../../ui/states/pill';
import { VrmLogCardComponent } from '../../../logs/public/log-card';
import { aboutPrn } from '../../prn-record/about-prn';
import { openPrnForm, openResponse } from '../../prn-record/open-prn-form';
import { responseStatusOf } from '../../prn-record/response';
import type { PrnGraph } from '../../prn/prn';
import { PrnVMSelectors } from '../../prn/prn.selectors';
import { VrmRecordAmounts } from '../record/recorded-amounts';
import { VrmRecordDoseHead } from '../record/dose-head';

/** One as-needed dose: reason, amount, giver and response. */
@Component({
  selector: 'vrm-prn-mar-detail-page',
  imports: [
    VrmIcon,
    VrmInfoCardComponent,
    VrmLoadingPlaceholderComponent,
    VrmLoadState,
    VrmLogCardComponent,
    VrmPermissionDirective,
    VrmPillComponent,
    VrmPlaceholder,
    VrmRecordAmounts,
    VrmRecordDoseHead,
    VrmRecordEntry,
    VrmRecordResident,
    VrmResidentFrame,
  ],
  host: { class: 'ion-page' },
  templateUrl: './prn-mar-detail.page.html',
  styleUrl: './prn-mar-detail.page.css',
})
export default class VrmPrnMarDetailPage {
  /**
   * Also the place to go after a deletion, when this page has nothing left to show.
   */
  readonly defaultHref = input.required<string>();

  /**
   * Called once while the page is constructed. It returns the function that describes a dose,
   * which `delete` uses later.
   */
  private readonly about = aboutPrn();
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  private readonly prnId = pageParam('prnId');
  private readonly byId = this.store.selectSignal(PrnVMSelectors.selectPrnVMsById);

  protected readonly responseStatusOf = responseStatusOf;
  protected readonly resident = this.store.selectSignal(ResidentsSelectors.selectResident);
  /**
   * Undefined until the store holds the dose, and again once it is removed, so readers have to
   * allow for a missing one.
   */
  protected readonly prn = computed(() => this.byId()[this.prnId()]);
  /**
   * Falls back to 'Medication', which gives the page a title while the dose is still loading.
   */
  protected readonly name = computed(() => shownName(this.prn()?.medication, 'Medication'));

  /**
   * Names the relations that the page needs beside the dose itself, such as the giver, the
   * responder and the inventory item behind each amount. A new relation in the template has to be
   * added here too, or it may be missing after a direct visit to the URL.
   */
  protected readonly loader = loader('PRN', ({ params: { prnId: id } }) => {
    const $eager = {
      medication: { batchInventoryItems: true },
      giver: true,
      responder: true,
      amounts: { medicationInventoryItem: true },
      ...logOfTask,
    };
    // The id can be asserted because the route 'prns/:prnId' doesn't match without it.
    return events.fetchPrn({ id: id!, params: { query: { $eager } } });
  });

  /**
   * The form receives the action to save with, so the same form can serve other pages with their
   * own actions.
   */
  protected edit(prn: PrnGraph) {
    return openPrnForm(this.overlay, prn, events.updatePRN);
  }

  protected respond(prn: PrnGraph) {
    return openResponse(this.overlay, prn, events.updatePRN);
  }

  protected async delete(prn: PrnGraph) {
    const { id } = prn;
    const texts = { title: 'Delete PRN?', subtitle: this.about(prn), danger: true };
    // Declining ends here, before anything is dispatched.
    if (!(await this.overlay.confirm('Are you sure you want to delete this PRN?', texts))) return;
    // The redirect travels with the request parameters instead of being a navigation here, which
    // would leave the page without waiting for the outcome.
    this.store.dispatch(events.deletePRN({ id, params: { loading: 'Deleting PRN...', redirect: this.defaultHref() } }));
  }
}
