/*
 * Works out from the route parameters whose documents are shown, and puts a shared page around the
 * content about them. documentOwner turns the parameters into one object with the scope, the id,
 * the record field and the links, and ownerInUrl offers it as a signal. The frame looks that id up
 * in the entity store to get its title, builds the tab links from the same object, and replaces
 * the projected content with a notice once the person turns out to be missing. ownerInUrl injects
 * the store, so it has to be called in an injection context, such as a field initializer.
 */
import { Component, computed, inject, input, Signal, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import { entitySelectors } from '../../../data/entities/slice';
import { loader } from '../../../data/loading/loader';
import { RouterSelectors } from '../../../data/session/router.state';
import { NamedRecords } from '../../../store/shared/route-loading';
import { FacilityUserDetailPageActions } from '../../../store/staff/staff';
import { VrmPage } from '../../../ui/components/page';
import { Segment, VrmSegmentLinks } from '../../../ui/components/segments';
import { PersonNamePipe } from '../../../ui/pipes/text-pipes';
import type { DocumentsUrl } from '../document-actions';
import { VrmMissingResident } from '../../../ui/people/missing-resident';

/** Whose documents a page shows: a resident's, or those of a member of staff. */
export interface DocumentOwner {
  scope: 'res' | 'emp';
  id: string;
  /** The field that says so, as documents and packets have it. */
  record: { residentId: string } | { facilityUserId: string };
  url: DocumentsUrl;
  /** The list of people that the owner stands in. */
  list: string;
}

/**
 * A resident id wins if both parameters are present. If it is absent or empty, the staff branch
 * applies, where an absent facilityUserId becomes an empty id. For example, residentId 'r1' gives
 * the record { residentId: 'r1' } and the url ['/residents', 'r1', 'documents'].
 */
export function documentOwner({ residentId, facilityUserId = '' }: Record<string, string | undefined>): DocumentOwner {
  return residentId
    ? {
        scope: 'res',
        id: residentId,
        record: { residentId },
        url: ['/residents', residentId, 'documents'],
        list: '/residents/list',
      }
    : {
        scope: 'emp',
        id: facilityUserId,
        record: { facilityUserId },
        url: ['/staff', facilityUserId, 'documents'],
        list: '/staff/list',
      };
}

/** The owner that the URL names. Another page of theirs is no news. */
export function ownerInUrl(): Signal<DocumentOwner> {
  const params = inject(Store).selectSignal(RouterSelectors.selectParams);
  // documentOwner builds a new object on each run. Without the comparison by id, a change of any
  // other parameter would count as a new owner and recompute whatever reads this signal.
  return computed(() => documentOwner(params()), { equal: (a, b) => a.id === b.id });
}

/** A page about the documents of one person, and the way to its neighbour. */
@Component({
  selector: 'vrm-person-documents-frame',
  imports: [PersonNamePipe, VrmMissingResident, VrmPage, VrmSegmentLinks],
  template: `
    <vrm-page
      subtitle="Documents"
      [back]="owner().list"
      [residentId]="owner().scope === 'res' ? owner().id : undefined"
      isName
      [title]="person() | personName"
    >
      <vrm-segment-links page-bar label="Documents" [current]="current()" [segments]="tabs()" />
      @if (isMissing()) {
        <vrm-missing-resident [who]="owner().scope === 'res' ? 'resident' : 'person'" />
      } @else {
        <div class="column"><ng-content /></div>
      }
      <ng-container ngProjectAs="[page-floating]">
        @if (!isMissing()) {
          <ng-content select="[page-floating]" />
        }
      </ng-container>
    </vrm-page>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class VrmPersonDocumentsFrame {
  readonly current = input.required<'Tracking' | 'Packets'>();

  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(entitySelectors('residents').selectEntities);
  private readonly staff = this.store.selectSignal(entitySelectors('facilityUsers').selectEntities);
  protected readonly owner = ownerInUrl();
  /**
   * Searches residents first and staff second, by id alone and regardless of the scope. It stays
   * undefined until one of the two entity maps holds the person.
   */
  protected readonly person = computed(() => this.residents()[this.owner().id] ?? this.staff()[this.owner().id]);
  private readonly named = inject(NamedRecords);
  /**
   * Without a facilityUserId in the URL, or with that person already in the store, no action
   * results. The staff are read untracked so that a change to those entities doesn't rerun this
   * function.
   */
  private readonly colleague = loader('person', ({ params: { facilityUserId: id } }) =>
    id && !untracked(this.staff)[id] ? FacilityUserDetailPageActions.fetchFacilityUser({ id }) : [],
  );
  /**
   * The scope decides which loader is asked, but a person found in the store outweighs its answer.
   */
  protected readonly isMissing = computed(() => {
    const { isMissing } = this.owner().scope === 'res' ? this.named.resident : this.colleague;
    return !this.person() && isMissing();
  });
  protected readonly tabs = computed((): readonly Segment[] => [
    { label: 'Tracking', link: [...this.owner().url, 'tracking'] },
    { label: 'Packets', link: [...this.owner().url, 'packets'] },
  ]);
}
