/*
 * Shows a resident's facesheet in three parts and loads the records that these parts read from the
 * store. One request brings the resident with the related records, another the active residents.
 * When the store holds a link to a record that it doesn't have, the page loads again to get it.
 */
import { Component, computed, effect, ElementRef, inject, input, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { dotted } from '../../../core/helpers/dotted';
import { loader } from '../../../data/loading/loader';
import { ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmLoadState } from '../../../ui/components/load-state';
import { VrmPage } from '../../../ui/components/page';
import { VrmSegment } from '../../../ui/components/segments';
import { MenuOption, VrmMenuButtonComponent } from '../../../ui/lists/menu-button';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { ReportOpener } from '../../reports/public/report-opener';
import { VrmContactLists } from './contact-lists';
import { FacesheetSelectors } from './facesheet.selectors';
import { VrmGeneralFacts } from './general-facts';
import { VrmGeneralLists } from './general-lists';
import { VrmMedicalLists } from './medical-lists';

/**
 * as const keeps the literal names, from which the types of part and show are derived.
 */
const PARTS = ['GENERAL', 'MEDICAL', 'CONTACTS'] as const;
/**
 * The relations to load with the resident. A nested object asks for relations of the relation:
 * contacts: { phones: true } brings the contacts and the phone numbers of each. The facesheet
 * selectors join these records again.
 */
const RECORDS = {
  room: true,
  allergies: true,
  diagnoses: true,
  insurances: true,
  medicalHistories: true,
  medicalEvents: true,
  contacts: { phones: true },
  preferredPharmacy: true,
  residentGroupMembers: { residentGroup: true },
  residentMedicalProfessionals: { medicalProfessional: { phones: true } },
  residentDiets: { diet: true },
};

/** Everything about a resident on one page, with buttons to edit each part. */
@Component({
  selector: 'vrm-facesheet-page',
  imports: [
    PersonNamePipe,
    VrmContactLists,
    VrmGeneralFacts,
    VrmGeneralLists,
    VrmLoadState,
    VrmMedicalLists,
    VrmMenuButtonComponent,
    VrmPage,
    VrmSegment,
  ],
  host: { class: 'ion-page' },
  templateUrl: './facesheet.page.html',
  styleUrl: './facesheet.page.css',
})
export default class FacesheetPage {
  /** Target of the Back button. The page is used below residents and below orders. */
  readonly defaultHref = input('/residents/list');

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly store = inject(Store);
  protected readonly resident = this.store.selectSignal(ResidentsSelectors.selectResidentVM);
  private readonly roomOf = this.store.selectSignal(ResidentsSelectors.selectRoomOf);
  /**
   * Empty until the resident is known, afterwards the room and the word Facesheet.
   */
  protected readonly subtitle = computed(() => {
    const resident = this.resident();
    return resident ? dotted([this.roomOf()(resident), 'Facesheet']) : '';
  });
  private readonly reports = inject(ReportOpener);
  protected readonly options: readonly MenuOption[] = [{ id: 'pdf', label: 'Facesheet PDF', icon: 'file-pdf-box' }];
  protected readonly parts = PARTS;
  /**
   * Holds the chosen part. It changes only through show, which also resets the scroll position.
   */
  protected readonly part = signal<(typeof PARTS)[number]>('GENERAL');

  /** Until it is ready, an empty list must not read "no allergies". */
  protected readonly loader = loader('facesheet', ({ params: { residentId: id } }) => [
    ResidentFacesheetPageActions.fetchResident({ id: id!, params: { query: { $eager: RECORDS } } }),
    ResidentFacesheetPageActions.getResidents({ params: { query: { statusId: 'active' } } }),
  ]);

  constructor() {
    // A text of ids, empty if nothing is missing. Since equal texts count as unchanged, other
    // updates of the store don't run the effect again.
    const unknown = this.store.selectSignal(FacesheetSelectors.selectUnknown);
    effect(() => {
      // Links may lack their records while the first load is under way, so nothing is refreshed
      // before the loader is ready. The state is read first, and the ids only once it is ready.
      if (this.loader.state() === 'ready' && unknown()) this.loader.refresh();
    });
  }

  protected print() {
    // The report opens on a page of its own, which finds the resident by this id.
    return this.reports.open('resident-facesheet', { residentId: this.resident()?.id });
  }

  /** Scrolls to the top of the chosen part. */
  protected show(part: (typeof PARTS)[number]) {
    this.part.set(part);
    // The method exists only once the ion-content element has been defined, hence the optional
    // call. The promise it returns is ignored on purpose, as nothing has to wait for the
    // scrolling.
    void this.element.querySelector('ion-content')?.scrollToTop?.();
  }
}
