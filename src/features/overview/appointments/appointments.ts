/*
 * Shows the appointments that start or end within the chosen days, the first few at once and the
 * rest on request. The chosen days become a pair of UTC texts, which goes into the request and
 * also filters the store, as that may hold appointments of other days. What passes is joined with
 * its resident, limited to active residents and then cut to the number shown.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Store } from '@ngrx/store';
import { normalizeDateRangeFilter, StoredDateRange, utcTexts } from '../../../core/time/date-range-filter';
import { FacilityTimeService } from '../../../core/time/facility-time.service';
import type { Appointment } from '../../../data/entities/records';
import { completeNews } from '../../../data/loading/complete-news';
import { loader } from '../../../data/loading/loader';
import { AppointmentsSelectors } from '../../../store/notebook/events';
import { DashboardOverviewPageActions } from '../../../store/overview/metrics';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmDateRangeFilterButtonComponent } from '../../../ui/filters/date-range-button';
import { VrmExpander } from '../../../ui/lists/expander';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmAvatarComponent } from '../../../ui/people/avatar';
import { FacilityDateTimePipe } from '../../../ui/pipes/date-pipes';
import { ResidentNamePipe } from '../../../ui/pipes/store-pipes';
import { openEventForm } from '../../notebook/public/open-event-form';

/** More than these are shown on request. */
const FIRST = 3;

/** The appointments of today, or of other days. */
@Component({
  selector: 'vrm-appointments',
  imports: [
    FacilityDateTimePipe,
    ResidentNamePipe,
    RouterLink,
    VrmAvatarComponent,
    VrmDateRangeFilterButtonComponent,
    VrmExpander,
    VrmIcon,
    VrmLoadState,
  ],
  templateUrl: './appointments.html',
  styleUrl: './appointments.css',
})
export class VrmAppointments {
  private readonly ft = inject(FacilityTimeService);
  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  private readonly all = this.store.selectSignal(AppointmentsSelectors.selectAll);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);

  protected readonly dateRange = signal<StoredDateRange>({ type: 'preset', preset: 'today' });
  /**
   * The request and the filter both take their limits from here, so they cannot disagree about the
   * days.
   */
  private readonly range = computed(() => utcTexts(normalizeDateRangeFilter(this.dateRange(), this.ft, 'today')));
  protected readonly loader = loader('appointments', () => {
    const [$gte, $lte] = this.range();
    // Either end is enough: an appointment from 23:00 to 01:00 is found on both of its days. The
    // filter in within() repeats this rule and has to change along with it.
    const query = {
      $or: [{ startAt: { $gte, $lte } }, { endAt: { $gte, $lte } }],
      $limit: 200,
      $eager: { resident: true },
    };
    return DashboardOverviewPageActions.getAppointments({ params: { query } });
  });
  private readonly within = computed(() => {
    const [start, end] = this.range();
    // Compares texts, which works as long as all are UTC times in one format: "09:00:00Z" sorts
    // before "10:00:00Z". Both limits belong to the range, and a missing time is never within it.
    const isWithin = (moment: string | null) => !!moment && moment >= start && moment <= end;
    return this.all().filter(({ startAt, endAt }) => isWithin(startAt) || isWithin(endAt));
  });
  protected readonly appointments = computed(() =>
    this.within().flatMap((appointment) => {
      // Joins and filters in one step, since an empty array adds nothing. An appointment whose
      // resident is not in the store yet is dropped too, and appears when the resident arrives.
      const resident = this.residents()[appointment.residentId];
      return resident?.statusId === 'active' ? { ...appointment, resident } : [];
    }),
  );
  protected readonly showAll = signal(false);
  /**
   * Counts the whole list, not the part shown, so it stays true after everything is unfolded.
   * Three appointments give false, four give true.
   */
  protected readonly hasMore = computed(() => this.appointments().length > FIRST);
  protected readonly shown = computed(() =>
    this.showAll() ? this.appointments() : this.appointments().slice(0, FIRST),
  );
  protected readonly mayAdd = computed(() =>
    this.permissions.meets({ permissions: ['resident.appointments.create', 'resident.residents.view'] }),
  );
  protected readonly mayEdit = computed(() =>
    this.permissions.hasPermission(['resident.appointments.update', 'resident.appointments.delete']),
  );

  constructor() {
    // Looks at within() because appointments() has already dropped those without a known resident,
    // and they would never be reported from there.
    completeNews(this.loader, () => this.within().filter(({ residentId }) => !this.residents()[residentId]));
  }

  protected openForm(event?: Appointment) {
    return openEventForm(this.overlay, 'appointment', { event });
  }
}
