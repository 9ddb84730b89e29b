/*
 * Lists announcements and fetches older ones as the user scrolls down. The loader asks for the
 * first page, and `remember` takes from each response the time at which the next request has to
 * start. That time, `oldest`, also decides whether the button for more is there at all. The page
 * holds no records itself: the cards come from the store, and the responses are only used for
 * paging.
 */
import { Component, inject, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import type { Announcement } from '../../data/entities/records';
import type { Page, Query } from '../../data/server/service';
import { loader } from '../../data/loading/loader';
import { AnnouncementsPageActions } from '../../store/communication/announcements';
import { VrmPage } from '../../ui/components/page';
import { VrmAddButton } from '../../ui/lists/add-button';
import { VrmItem } from '../../ui/lists/item-template';
import { VrmList } from '../../ui/lists/list';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { OverlayService } from '../../ui/overlay/overlay.service';
import { AnnouncementCardComponent } from './announcement-card.component';
import { selectAnnouncementListItems } from './announcement-views';
import { WhenSeenDirective } from './when-seen.directive';

/**
 * Shared by the first and all later requests, so that they agree in order and relations.
 * `remember` depends on the descending sort: the last record of a page must be its oldest.
 */
const query: Query = {
  $modify: ['acknowledgementCount'],
  $eager: { acknowledgements: true, facilityUser: true, replies: true },
  $sort: { createdAt: -1 },
};

/** All announcements of the facility, the newest first. */
@Component({
  selector: 'vrm-announcements-list-page',
  imports: [AnnouncementCardComponent, VrmAddButton, VrmItem, VrmList, VrmPage, VrmPlaceholder, WhenSeenDirective],
  host: { class: 'ion-page' },
  template: `
    <vrm-page title="Announcements" subtitle="All">
      <div class="column">
        <vrm-list [loader]="loader">
          <vrm-announcement-card *vrmItem="let announcement of announcements()" [announcement]="announcement" />
          <vrm-placeholder
            icon="bullhorn"
            permission="communication.announcements.create"
            title="There are no announcements"
          >
            Click the + button to add a new announcement
          </vrm-placeholder>
        </vrm-list>
        @if (oldest()) {
          <button type="button" class="button button-quiet" [disabled]="isLoadingMore()" (vrmWhenSeen)="loadMore()">
            {{ isLoadingMore() ? 'Loading...' : 'Older Announcements' }}
          </button>
        }
      </div>
      <vrm-add-button
        page-floating
        label="New Announcement"
        permission="communication.announcements.create"
        (click)="create()"
      />
    </vrm-page>
  `,
  styles: `
    .button-quiet {
      display: flex;
      margin: var(--vrm-4) auto;
    }
  `,
})
export class AnnouncementListPage {
  private readonly overlays = inject(OverlayService);
  private readonly store = inject(Store);
  protected readonly announcements = this.store.selectSignal(selectAnnouncementListItems);

  /**
   * The time of the oldest loaded announcement, if the server has older ones. Paging by number would skip some, because
   * others write and delete in the meantime.
   */
  protected readonly oldest = signal<string | undefined>(undefined);
  /**
   * True from the dispatch until `onComplete`. It also disables the button and changes its label.
   */
  protected readonly isLoadingMore = signal(false);

  /**
   * Until this first request succeeds, `oldest` is undefined and the button is absent, so
   * `loadMore` always has a time to start from.
   */
  protected readonly loader = loader('announcements', () =>
    AnnouncementsPageActions.getAnnouncementsPageInfo({
      params: { query, onSuccess: (page: Page<Announcement>) => this.remember(page) },
    }),
  );

  protected loadMore() {
    // The button emits when it scrolls into view and when it is clicked, so two calls can follow
    // each other closely. The second must not repeat the request.
    if (this.isLoadingMore()) return;
    this.isLoadingMore.set(true);
    // With `$lte`, announcements created at the very same time as the last loaded one aren't
    // skipped. The price is that this last one is requested again.
    const params = {
      query: { ...query, createdAt: { $lte: this.oldest() } },
      onSuccess: (page: Page<Announcement>) => this.remember(page),
      onComplete: () => this.isLoadingMore.set(false),
    };
    this.store.dispatch(AnnouncementsPageActions.getOlderAnnouncements({ params }));
  }

  protected create() {
    // No announcement is passed, which makes the form create one instead of editing.
    return this.overlays.showModal(() => import('./announcement.form'));
  }

  private remember({ total, data }: Page<Announcement>) {
    // Compares the total with this page, not with everything loaded, because each request has its
    // own time limit. With 45 announcements at different times and pages of 20, the totals are 45,
    // 26 and 7. The last page holds all 7, so `oldest` becomes undefined and the button goes. An
    // empty page ends the same way.
    this.oldest.set(total > data.length ? data.at(-1)?.createdAt : undefined);
  }
}
