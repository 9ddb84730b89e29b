/*
 * Lists the doses of one as-needed medication and lets the user filter them and record responses.
 * The loader requests doses for the batch in the URL with the current filters, and they arrive in
 * the store. The page then narrows the store's doses to the same batch and filters, because other
 * pages may have put more there. A filter change is dispatched to the store and comes back through
 * the filter signal, which updates the rows.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { nameWithUse } from '../../../../core/doses/texts';
import { pageParam } from '../../../../data/loading/current-page';
import { loader } from '../../../../data/loading/loader';
import { PrescriptionsSelectors } from '../../../../store/medications/prescriptions';
import { PrnMarListPageActions as events } from '../../../../store/medication-administration/prns';
import { CurrentFacility } from '../../../../store/session/current-facility';
import {
  PrnMarListFilterPageActions,
  PrnMarListFilters,
  uiPrnMarListPageFeature,
} from '../../../../store/shared/page-filters';
import { VrmPlaceholder } from '../../../../ui/components/placeholder';
import { VrmStateLabelComponent } from '../../../../ui/components/state-label';
import { FilterPopover } from '../../../../ui/filters/filter-popover';
import { VrmItem } from '../../../../ui/lists/item-template';
import { VrmList } from '../../../../ui/lists/list';
import { OverlayService } from '../../../../ui/overlay/overlay.service';
import { VrmRecordFilterBar } from '../../../../ui/record/record-filter-bar';
import { DAYS, recordFilters } from '../../../../ui/record/record-filters';
import { VrmRecordRow } from '../../../../ui/record/record-row';
import { VrmPillComponent } from '../../../../ui/states/pill';
import { VrmResidentFrame } from '../../../../ui/people/resident-frame';
import { marName } from '../../../medications/public/segments';
import { openResponse } from '../../prn-record/open-prn-form';
import { responseStatusOf, RESPONSES } from '../../prn-record/response';
import { VrmResponseButton } from '../../prn-record/response-button';
import type { PrnGraph } from '../../prn/prn';
import { PrnVMSelectors } from '../../prn/prn.selectors';
import { prnHistoryOf } from './prn-history';

/** All doses of one as-needed medication with their responses, latest first. */
@Component({
  selector: 'vrm-prn-mar-list-page',
  imports: [
    VrmItem,
    VrmList,
    VrmPillComponent,
    VrmPlaceholder,
    VrmRecordFilterBar,
    VrmRecordRow,
    VrmResidentFrame,
    VrmResponseButton,
    VrmStateLabelComponent,
  ],
  host: { class: 'ion-page' },
  template: `
    <vrm-resident-frame subtitleIsName [back]="defaultHref()" [subtitle]="name()" (refreshed)="loader.refresh($event)">
      <vrm-record-filter-bar [defaults]="defaults()" [filters]="filters()" (asked)="filter($event)" />
      <vrm-list [loader]="loader">
        <vrm-record-row *vrmItem="let prn of prns()" [at]="prn.givenAt" [link]="[prn.id]">
          @let status = responseStatusOf(prn);
          <vrm-response-button row-start [prn]="prn" (pressed)="respond(prn)" />
          <span row-title class="prose-plain"
            >{{ prn.reason }} <small>v{{ prn.medication?.version }}</small></span
          >
          <vrm-pill [color]="status.color" [format]="false" [icon]="status.icon" [text]="status.text" />
        </vrm-record-row>
        <vrm-placeholder icon="pill-check" title="No PRN records found">
          As PRNs are given, they will appear here and make up your <vrm-state-label path="mar" /> ({{ mar() }}) for
          PRNs
        </vrm-placeholder>
      </vrm-list>
    </vrm-resident-frame>
  `,
  styles: `
    span {
      font: var(--vrm-label);
    }
    small {
      color: var(--vrm-text-soft);
      font: var(--vrm-small);
    }
  `,
})
export default class VrmPrnMarListPage {
  readonly defaultHref = input.required<string>();

  private readonly facility = inject(CurrentFacility).record;
  private readonly overlay = inject(OverlayService);
  private readonly popover = inject(FilterPopover);
  private readonly store = inject(Store);

  /**
   * Not yet limited to this medication: `prns` does that, and the template should read the rows
   * from there.
   */
  private readonly all = this.store.selectSignal(PrnVMSelectors.selectPrnVMs);
  private readonly medication = this.store.selectSignal(PrescriptionsSelectors.selectFromUrl);
  private readonly batchId = pageParam('medicationBatchId');
  /**
   * The defaults tick each response, so none is hidden at first. The keys must match the values
   * that prnHistoryOf looks up: a key that is missing here counts as unticked, and its doses would
   * disappear. 'noresponse' stands for doses without a response.
   */
  private readonly inForce = recordFilters<PrnMarListFilters>(uiPrnMarListPageFeature.selectFilters, {
    responses: { improved: true, nochange: true, worse: true, noresponse: true },
  });

  protected readonly defaults = this.inForce.defaults;
  protected readonly filters = this.inForce.filters;
  protected readonly mar = computed(() => marName(this.facility()?.state));
  protected readonly responseStatusOf = responseStatusOf;
  /**
   * Recomputed when the batch, the doses or the filters change. With `worse` unticked, a dose with
   * that response drops out at once, without waiting for a request. A dose given exactly at the
   * end of the range is excluded, one given exactly at its start is included.
   */
  protected readonly prns = computed(() => prnHistoryOf(this.batchId(), this.all(), this.filters()));
  /**
   * Prefers the prescription. If the store doesn't have it, the latest dose in the filtered list
   * supplies the medication, so that fallback depends on the filters: with no matching dose the
   * title is 'Medication'.
   */
  protected readonly name = computed(() => {
    const medication = this.medication()?.version ?? this.prns()[0]?.medication;
    return medication ? nameWithUse(medication) : 'Medication';
  });

  /**
   * Reads the filters when the request is built, so a refresh asks for what is selected at that
   * moment. The batch id can be asserted because the parent route has it in its path.
   */
  protected readonly loader = loader('record', ({ params: { medicationBatchId } }) =>
    events.loadPrns({ medicationBatchId: medicationBatchId!, filters: this.filters() }),
  );

  /**
   * Offers the known responses plus 'No Response', which isn't a response that somebody can record
   * and so has to be added for filtering. The popover starts from the filters in force and also
   * gets the defaults.
   */
  protected async filter(event: Event) {
    const filters = await this.popover.ask<PrnMarListFilters>(event, {
      sections: {
        responses: { title: 'Filter by Response', options: [...RESPONSES, { id: 'noresponse', name: 'No Response' }] },
        dateRange: DAYS,
      },
      filters: this.filters(),
      defaults: this.defaults(),
    });
    // A popover that ends without a result leaves the filters untouched. Otherwise the store takes
    // the new ones, and the page keeps no second copy that could drift from them.
    if (filters) this.store.dispatch(PrnMarListFilterPageActions.filterChanged(filters));
  }

  /**
   * The saved response can change which rows match. If just 'No Response' is ticked, a dose leaves
   * the list as soon as the store holds its response.
   */
  protected respond(prn: PrnGraph) {
    return openResponse(this.overlay, prn, events.updatePrn);
  }
}
