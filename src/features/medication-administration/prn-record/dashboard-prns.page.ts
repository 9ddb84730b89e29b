/*
 * Shows as-needed doses by resident and lets the user give, correct, answer or delete them. The
 * loader requests open and recently answered doses, while the page reads them from the store's
 * signal; `groups` and `shown` are derived from that signal, so the page keeps no copy of its own.
 * A menu choice goes through `choose` to a form or to a confirmation followed by a store action.
 * The switch for completed doses lives in the device settings and only changes what `shown` lets
 * through.
 */
import { Component, computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { DeviceSettings } from '../../../core/device/device-settings';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import { now } from '../../../core/time/clock';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import { DashboardPrnMedicationsPageActions as events } from '../../../store/medication-administration/prns';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPlaceholder } from '../../../ui/components/placeholder';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { VrmExpander } from '../../../ui/lists/expander';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmResidentAvatarComponent } from '../../../ui/people/resident-avatar';
import { FacilityDateTimePipe, RelativeTimePipe } from '../../../ui/pipes/date-pipes';
import { RoomPipe } from '../../../ui/pipes/store-pipes';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmRecordRow } from '../../../ui/record/record-row';
import { VrmPillComponent } from '../../../ui/states/pill';
import { VrmMedicationTitle } from '../../medications/public/medication-title';
import { VrmMedicationsArea } from '../public/medications-area';
import { seesDoses } from '../tasks/dose-permission';
import type { PrnGraph } from '../prn/prn';
import { PrnVMSelectors } from '../prn/prn.selectors';
import { openGivePrnForm } from '../prn/open-give-prn-form';
import { aboutPrn } from './about-prn';
import { answeredSince, PrnGroup, prnGroups } from './prn-groups';
import { openResponse } from './open-prn-form';
import { responseStatusOf, NO_RESPONSE } from './response';
import { VrmResponseButton } from './response-button';
import { VrmEditedBy } from '../../../ui/people/edited-by';

/**
 * These ids tie the menu to its handlers: the `Record<Choice, ...>` in `choose` doesn't compile
 * until a new id has a handler.
 */
type Choice = 'edit' | 'editResponse' | 'clear' | 'delete';

/** As-needed doses of the facility that need a response, and those that got one recently. */
@Component({
  selector: 'vrm-dashboard-prn-medications-page',
  imports: [
    VrmEditedBy,
    FacilityDateTimePipe,
    PersonNamePipe,
    RelativeTimePipe,
    RoomPipe,
    VrmAddButton,
    VrmExpander,
    VrmIcon,
    VrmLoadState,
    VrmMedicationsArea,
    VrmMedicationTitle,
    VrmMenuButtonComponent,
    VrmPillComponent,
    VrmPlaceholder,
    VrmRecordRow,
    VrmResidentAvatarComponent,
    VrmResponseButton,
  ],
  host: { class: 'ion-page' },
  templateUrl: './dashboard-prns.page.html',
  styleUrl: './dashboard-prns.page.css',
})
export default class VrmDashboardPrnMedicationsPage {
  /**
   * `aboutPrn` calls `inject`, so it has to run while the page is constructed. Calling it from a
   * click handler would throw.
   */
  private readonly about = aboutPrn();
  private readonly device = inject(DeviceSettings);
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly store = inject(Store);
  protected readonly sees = seesDoses();
  private readonly prns = this.store.selectSignal(PrnVMSelectors.selectPrnVMs);

  protected readonly loader = loader('doses', () => {
    // Open doses are requested whatever their age, answered ones only from the last 48 hours, 50
    // at most together. The related records are requested along with them because grouping and
    // titles need the resident and the medication.
    const query = {
      $or: [{ responseAt: null, responseBy: null }, { responseAt: { $gte: answeredSince(now()) } }],
      $limit: 50,
      $eager: { medication: true, resident: true, giver: true, amounts: { medicationInventoryItem: true } },
    };
    return events.getDashboardPrnMedicationsPageInfo({ params: { query } });
  });
  protected readonly responseStatusOf = responseStatusOf;
  protected readonly showCompleted = computed(() => this.device.get('DASHBOARD_PRNS_SHOWCOMPLETED'));
  /**
   * The two-day limit is applied again here, with the time read from the facility clock. A dose
   * that was recent enough when it was requested can so drop out later without another request.
   */
  protected readonly groups = computed(() => prnGroups(this.prns(), this.ft.minute()));
  /**
   * With completed doses hidden, a group with one open and one answered dose keeps the open one,
   * and a group with only answered doses becomes `[]`, which `flatMap` removes. Groups are copied,
   * since `groups` still holds the originals.
   */
  protected readonly shown = computed(() => {
    if (this.showCompleted()) return this.groups();
    const open = ({ prns }: PrnGroup) => prns.filter(({ responseAt }) => !responseAt);
    return this.groups().flatMap((group) => (open(group).length ? { ...group, prns: open(group) } : []));
  });

  constructor() {
    const doses = () => this.groups().flatMap(({ prns }) => prns);
    // This looks at `groups` and not at `shown`, so a dose that lacks its medication or resident
    // counts even while the switch hides it.
    completeNews(this.loader, () => doses().filter(({ medication, resident }) => !medication || !resident));
  }

  protected toggleCompleted() {
    this.device.set('DASHBOARD_PRNS_SHOWCOMPLETED', !this.showCompleted());
  }

  /**
   * The path takes the batch id of the medication, not its `medicationId`.
   */
  protected linkOf({ residentId, medicationBatchId, id }: PrnGraph) {
    return ['/dashboard/medications/residents', residentId, medicationBatchId, 'prns', id];
  }

  protected optionsOf({ responseAt }: PrnGraph): readonly MenuOption<Choice>[] {
    const update = { permission: 'medication.prn.update' } as const;
    // Without `responseAt` there is nothing to correct or clear, so both response options are
    // disabled, though still listed. `edit` is hidden instead when `sees()` is false.
    const response = { ...update, disabled: !responseAt };
    return [
      { id: 'edit', label: 'Edit PRN', icon: 'pencil', hide: !this.sees(), ...update },
      { id: 'editResponse', label: 'Edit PRN Response', icon: 'message-reply-text', ...response },
      { id: 'clear', label: 'Clear PRN Response', icon: 'close', ...response },
      { id: 'delete', label: 'Delete PRN', icon: 'delete', danger: true, permission: 'medication.prn.delete' },
    ];
  }

  protected choose(choice: Choice, prn: PrnGraph) {
    // The handlers are wrapped in functions so that building the table runs none of them, only the
    // chosen one.
    const does: Record<Choice, () => unknown> = {
      edit: () => this.give(prn),
      editResponse: () => this.respond(prn),
      clear: () => this.clearResponse(prn),
      delete: () => this.delete(prn),
    };
    return does[choice]();
  }

  /** Gives a new dose, or corrects one. */
  protected give(prn?: PrnGraph) {
    return openGivePrnForm(this.overlay, { prn });
  }

  /**
   * The form gets this page's own update action, so the same form can serve other pages with
   * theirs.
   */
  protected respond(prn: PrnGraph) {
    return openResponse(this.overlay, prn, events.updatePrn);
  }

  /**
   * Nothing is dispatched unless the question is confirmed. Its subtitle names resident,
   * medication and time, so that a tap on the wrong row can be noticed.
   */
  protected async clearResponse(prn: PrnGraph) {
    const texts = { title: 'Clear PRN Response?', subtitle: this.about(prn), danger: true };
    if (await this.overlay.confirm('All response information will be removed.', texts))
      this.store.dispatch(events.clearPrnResponse({ id: prn.id, changes: NO_RESPONSE }));
  }

  /**
   * Asks first, as clearing does, and sends only the id with the text to show while it is being
   * deleted.
   */
  private async delete(prn: PrnGraph) {
    const texts = { title: 'Delete PRN?', subtitle: this.about(prn), danger: true };
    if (await this.overlay.confirm('Are you sure you want to delete this PRN?', texts))
      this.store.dispatch(events.deletePrn({ id: prn.id, params: { loading: 'Deleting PRN...' } }));
  }
}
