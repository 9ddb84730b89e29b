import { Component, computed, effect, ElementRef, inject, input, signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { onNavigationTo } from '../../../data/session/on-navigation-to';
import { selectParam } from '../../../store/shared/route-selectors';
import { ResidentFacesheetPageActions } from '../../../store/residents/resident-records';
import { ResidentsSelectors } from '../../../store/residents/residents';
import { VrmPage } from '../../../ui/components/page';
import { VrmFailed } from '../../../ui/components/placeholder';
import { VrmSkeleton } from '../../../ui/components/skeleton';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import { VrmNotificationButtonComponent } from '../../../ui/states/notification-button';
import { VrmContactLists } from './contact-lists';
import { FacesheetSelectors } from './facesheet.selectors';
import { VrmGeneralFacts } from './general-facts';
import { VrmGeneralLists } from './general-lists';
import { VrmMedicalLists } from './medical-lists';

const PARTS = ['GENERAL', 'MEDICAL', 'CONTACTS'] as const;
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
    VrmFailed,
    VrmGeneralFacts,
    VrmGeneralLists,
    VrmMedicalLists,
    VrmNotificationButtonComponent,
    VrmPage,
    VrmSkeleton,
  ],
  host: { class: 'ion-page' },
  templateUrl: './facesheet.page.html',
  styleUrl: './facesheet.page.css',
})
export class FacesheetPage {
  /** Target of the Back button. The page is used below residents and below orders. */
  readonly defaultHref = input('/residents/list');

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly store = inject(Store);
  private readonly residentId = this.store.selectSignal(selectParam('residentId'));
  protected readonly resident = this.store.selectSignal(ResidentsSelectors.selectResidentVM);
  protected readonly parts = PARTS;
  protected readonly part = signal<(typeof PARTS)[number]>('GENERAL');

  /** Whose records have come, or did not: until they have, an empty list must not read "no allergies". */
  private readonly asked = signal<{ id?: string; state?: 'here' | 'failed' }>({});
  protected readonly state = computed(() => {
    const { id, state } = this.asked();
    return id === this.residentId() ? state : undefined;
  });

  constructor() {
    const patterns = ['/residents/:residentId/facesheet', '/dashboard/ordering/residents/:residentId/facesheet'];
    onNavigationTo(patterns, () => this.load());
    const unknown = this.store.selectSignal(FacesheetSelectors.selectUnknown);
    effect(() => {
      if (this.state() === 'here' && unknown()) untracked(() => this.load());
    });
  }

  /** Scrolls to the top of the chosen part. */
  protected show(part: (typeof PARTS)[number]) {
    this.part.set(part);
    void this.element.querySelector('ion-content')?.scrollToTop?.();
  }

  protected load() {
    const id = this.residentId();
    if (!id) return;
    if (this.state() !== 'here') this.asked.set({ id });
    const settle = (state: 'here' | 'failed') =>
      this.asked.update((asked) => (asked.id === id && asked.state !== 'here' ? { id, state } : asked));
    const params = {
      query: { $eager: RECORDS },
      onSuccess: () => settle('here'),
      onError: () => settle('failed'),
    };
    this.store.dispatch(ResidentFacesheetPageActions.fetchResident({ id, params }));
    this.store.dispatch(ResidentFacesheetPageActions.getResidents({ params: { query: { statusId: 'active' } } }));
  }
}
