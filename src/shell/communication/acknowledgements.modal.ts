/*
 * Loads the acknowledgements of one announcement and lists its people as unread and read.
 * `ngOnInit` dispatches the request, and the answer arrives through the store: a selector made for
 * the announcement's id feeds `acknowledgements`, from which `isWaiting` and `lists` are computed.
 * The template shows a skeleton while waiting, and a placeholder if nobody has read the
 * announcement.
 */
import { Component, computed, inject, Injector, input, OnInit, runInInjectionContext } from '@angular/core';
import { Store } from '@ngrx/store';
import { keepLoaded } from '../../data/session/on-navigation-to';
import { AcknowledgementsModalActions, AcknowledgementsSelectors } from '../../store/communication/announcements';
import { staffName } from '../../store/shared/person-names';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { VrmSkeleton } from '../../ui/components/skeleton';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { VrmAvatarComponent } from '../../ui/people/avatar';
import { AnnouncementListItem, selectAcknowledgementLists } from './announcement-views';

/** Lists who has read an announcement and who hasn't. */
@Component({
  selector: 'vrm-acknowledgements',
  imports: [VrmAvatarComponent, VrmPlaceholder, VrmModalFrame, VrmSkeleton],
  template: `
    <vrm-modal-frame title="Acknowledgements" (closeClicked)="frame.close()">
      @for (list of lists(); track list.title) {
        <h2>{{ list.title }}</h2>
        <ul class="rows">
          @for (one of list.people; track one.id) {
            <li>
              <vrm-avatar [of]="one.facilityUser" />
              <span class="row-text">
                <b>{{ one.facilityUser ? nameOf(one.facilityUser) : '' }}</b>
              </span>
            </li>
          }
        </ul>
      }
      @if (isWaiting()) {
        <vrm-skeleton [rows]="4" />
      } @else if (!acknowledgements().read.length) {
        <vrm-placeholder icon="account-multiple" title="Uh oh! No one has read this announcement yet." />
      }
    </vrm-modal-frame>
  `,
  styles: `
    h2 {
      padding: var(--vrm-4) var(--vrm-gutter) var(--vrm-2);
      color: var(--vrm-text-soft);
      font: var(--vrm-label);
    }
  `,
})
export class AcknowledgementsModal implements OnInit {
  readonly announcement = input.required<Pick<AnnouncementListItem, 'id'>>();

  protected readonly frame = inject(VerimoModal);
  private readonly injector = inject(Injector);
  private readonly store = inject(Store);
  private readonly isLoading = this.store.selectSignal(AcknowledgementsSelectors.selectLoading);
  /**
   * Templates reach only members of the class, so the imported function is made one.
   */
  protected readonly nameOf = staffName;

  /**
   * Computed in two steps: this one creates a store signal when the announcement changes, and
   * `acknowledgements` reads its value. Being lazy, it also does not read the required input
   * before it is set.
   */
  private readonly select = computed(() => this.store.selectSignal(selectAcknowledgementLists(this.announcement().id)));
  protected readonly acknowledgements = computed(() => this.select()());
  /**
   * Loading alone is not enough: with 3 unread people already in the store, a reload keeps them
   * visible instead of showing the skeleton.
   */
  protected readonly isWaiting = computed(() => {
    const { read, unread } = this.acknowledgements();
    return this.isLoading() && !read.length && !unread.length;
  });
  /**
   * An empty unread list is left out, but the read list keeps its heading once waiting is over: 0
   * read and 5 unread give both headings, followed by the placeholder. The titles must differ,
   * because the template tracks the lists by them.
   */
  protected readonly lists = computed(() => {
    const { read, unread } = this.acknowledgements();
    return [
      ...(unread.length ? [{ title: 'Unread', people: unread }] : []),
      ...(this.isWaiting() ? [] : [{ title: 'Read', people: read }]),
    ];
  });

  ngOnInit() {
    // Requests the `facilityUser` of each entry as well, since the avatar and the name are drawn
    // from it.
    const query = { announcementId: this.announcement().id, $eager: { facilityUser: true } };
    // A lifecycle hook runs outside an injection context, so the stored injector provides one for
    // `keepLoaded`.
    runInInjectionContext(this.injector, () =>
      keepLoaded(() => this.store.dispatch(AcknowledgementsModalActions.loadAcknowledgements({ params: { query } }))),
    );
  }
}
