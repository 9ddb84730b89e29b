/*
 * Holds what the profile template shows and does. The current facility comes from the session and
 * its phones from the store, both as signals, so the address and the view follow them when they
 * change. The loader fetches the record by the `facilityId` parameter and asks for its phone
 * numbers with it. Editing opens a modal that gets this same loader, and adding a room goes
 * through the form helper in `rooms.ts`.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../../data/loading/loader';
import { FacilityPhonesSelectors, FacilityProfilePageActions } from '../../../store/facility/facility-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmSegment } from '../../../ui/components/segments';
import { VrmAddButton } from '../../../ui/lists/add-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmPhoneDirective } from '../../../ui/people/phone-link';
import { textFormatters } from '../../../ui/pipes/formatters';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { AddressPipe } from '../../../ui/pipes/text-pipes';
import { isCalifornianArf } from './facility-types';
import { VrmFacilityLogo } from './facility-logo';
import { openRoomForm, VrmRooms } from './rooms';

/** The facility's own record and logo, and its rooms. */
@Component({
  selector: 'vrm-facility-profile-page',
  imports: [
    LookupPipe,
    VrmAddButton,
    VrmFacilityLogo,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmLoadState,
    VrmPage,
    VrmPhoneDirective,
    VrmRooms,
    VrmSegment,
  ],
  host: { class: 'ion-page' },
  templateUrl: './profile.page.html',
})
export default class VrmFacilityProfilePage {
  private readonly overlay = inject(OverlayService);
  protected readonly facility = inject(CurrentFacility).record;
  protected readonly phones = inject(Store).selectSignal(FacilityPhonesSelectors.selectFacilityPhones);
  /**
   * `as const` keeps the two literals, so `segment` below accepts only 'GENERAL' or 'ROOMS'. A new
   * segment has to be listed here first.
   */
  protected readonly segments = ['GENERAL', 'ROOMS'] as const;
  protected readonly segment = signal<(typeof this.segments)[number]>('GENERAL');
  /**
   * A template reaches only members of its class, which is why this imported function and the next
   * one are held in fields.
   */
  protected readonly phoneText = textFormatters.phoneNumber;
  protected readonly hasRegionalOffice = isCalifornianArf;
  /**
   * No room is passed, so the form starts in its create mode. The arrow function keeps `this` when
   * the template hands it on as a callback.
   */
  protected readonly addRoom = () => openRoomForm(this.overlay);

  /**
   * `id!` satisfies the compiler only: the page has to be opened under a route that carries a
   * `facilityId`.
   */
  protected readonly loader = loader('facility', ({ params: { facilityId: id } }) =>
    FacilityProfilePageActions.fetchFacility({ id: id!, params: { query: { $eager: { phoneNumbers: true } } } }),
  );

  /**
   * Gives one line for each part and drops the empty ones: with '1 Main St', no second line, a
   * town and a country, three lines come out instead of four. Until the record is there the result
   * is an empty string.
   */
  protected readonly address = computed(() => {
    const facility = this.facility();
    if (!facility) return '';
    // The pipe is created by hand because it is used outside a template. It gets only the town's
    // parts, as street and country have lines of their own.
    const town = new AddressPipe().transform(facility, ['city', 'state', 'postalCode']);
    return [facility.address1, facility.address2, town, facility.country].filter(Boolean).join('\n');
  });

  protected edit() {
    // saving phones replaces all of them, so the form waits until they have loaded
    const inputs = { loader: this.loader };
    // The form's code is imported when the modal opens, so the page loads without it.
    return this.overlay.showModal(() => import('./facility.form'), inputs);
  }
}
