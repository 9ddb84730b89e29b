/*
 * Shows the facts of one resident's own record and opens the dialogs that change them. The
 * displayed values derive from the `resident` input, except for the conservator, which is found
 * among the contacts in the store. Edits and moves go through lazily loaded forms, while a new
 * picture is dispatched to the store directly.
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { WithheldRecords } from '../../../data/loading/withheld';
import { ResidentContactsSelectors, ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import { PermissionService } from '../../../store/session/permission.service';
import { ResidentVM } from '../../../store/residents/residents';
import { VrmInfoCardItemComponent } from '../../../ui/cards/facts';
import { VrmInfoCardComponent } from '../../../ui/cards/info-card';
import { html } from '../../../ui/components/html';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { OverlayService } from '../../../ui/overlay/overlay.service';
import { VrmProfileHead } from '../../../ui/people/profile-head';
import { FacilityDateTimePipe, UtcDatePipe } from '../../../ui/pipes/date-pipes';
import { textFormatters } from '../../../ui/pipes/formatters';
import { LookupPipe } from '../../../ui/pipes/lookup-pipes';
import { FeetInchesPipe, PersonNamePipe, YesOrNoPipe } from '../../../ui/pipes/text-pipes';
import { VrmPillComponent } from '../../../ui/states/pill';
import type { ResidentSection } from '../form/resident-fields';

/**
 * The length from which a text counts as long, not the length to which it is cut.
 */
const LONG_BIOGRAPHY = 100;

/** The details of the resident's own record. */
@Component({
  selector: 'vrm-general-facts',
  imports: [
    FacilityDateTimePipe,
    FeetInchesPipe,
    LookupPipe,
    UtcDatePipe,
    VrmInfoCardComponent,
    VrmInfoCardItemComponent,
    VrmMenuButtonComponent,
    VrmPillComponent,
    VrmProfileHead,
    YesOrNoPipe,
  ],
  templateUrl: './general-facts.html',
  styleUrl: './general-facts.css',
})
export class VrmGeneralFacts {
  /**
   * Reading a required input before it is set throws, so everything that needs the resident is a
   * function or a `computed`, never a plain field value.
   */
  readonly resident = input.required<ResidentVM>();

  private readonly overlay = inject(OverlayService);
  private readonly permissions = inject(PermissionService);
  private readonly store = inject(Store);
  protected readonly withheld = inject(WithheldRecords);
  /**
   * The store selects the resident for these contacts; the `resident` input has no part in it.
   */
  private readonly contacts = this.store.selectSignal(ResidentContactsSelectors.selectCurrentResidentContacts);
  protected readonly hasConservator = computed(() => this.contacts().some(({ isConservator }) => isConservator));
  protected readonly phone = textFormatters.phoneNumber;

  /** The server sends the number only to users who may see it. */
  protected readonly ssn = () =>
    this.permissions.hasPermission('resident.residents.viewPrivate') ? this.resident().ssn : '********';

  /** Long texts are shortened. */
  protected readonly biography = computed(() => {
    const text = this.resident().biography;
    // Exactly 100 characters are still shown whole. 101 become 90 and three dots, so shortening
    // saves at least 8 characters. An empty or missing text gives `undefined` instead of an
    // object.
    const isLong = !!text && text.length > LONG_BIOGRAPHY;
    return text ? { isLong, text: isLong ? `${text.slice(0, 90)}...` : text } : undefined;
  });

  /**
   * Recomputed when the resident changes, so the move option disappears as soon as the status is
   * no longer active. Moving needs two permissions: the option itself names the one to update, and
   * `hide` checks the one to create.
   */
  protected readonly facilityOptions = computed((): readonly MenuOption<'edit' | 'move'>[] => [
    { id: 'edit', label: 'Edit Resident Facility Info', icon: 'pencil', permission: 'resident.residents.update' },
    {
      id: 'move',
      label: 'Move To Different Facility',
      icon: 'transit-transfer',
      featureFlag: 'move-resident',
      permission: 'resident.residents.update',
      // who has left can't, and all others are admitted there
      hide: this.resident().statusId !== 'active' || !this.permissions.hasPermission('resident.residents.create'),
    },
  ]);

  /**
   * The form gets the resident as it is at the time of the click, and shows just the given
   * section.
   */
  protected edit(section: ResidentSection) {
    return this.overlay.showModal(
      () => import('../form/resident.form'),
      { resident: this.resident(), section },
      { size: section === 'facility' ? 'sm' : 'md' },
    );
  }

  protected move() {
    return this.overlay.showModal(() => import('../move/move-resident.form'), { resident: this.resident() });
  }

  /**
   * `changes` is empty because the picture isn't written as a field: it travels as an action in
   * the query, and the server is asked to upload it.
   */
  protected savePicture(imageUrl: string) {
    const query = { $actions: [{ uploadProfilePicture: { imageUrl } }] };
    const params = { query, toast: 'Profile picture updated successfully' };
    this.store.dispatch(ResidentFacesheetPageActions.updateAvatar({ id: this.resident().id, changes: {}, params }));
  }

  /**
   * Takes the text from the resident again, since `biography` may hold the shortened one.
   */
  protected showBiography() {
    return this.overlay.showAlert(html`<p class="prose-plain">${this.resident().biography}</p>`, {
      title: 'Biography',
      subtitle: new PersonNamePipe().transform(this.resident(), { includeMiddle: true }),
      primaryButtonText: 'Close',
    });
  }
}
