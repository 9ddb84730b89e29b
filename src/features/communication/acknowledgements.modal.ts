/*
 * Loads the acknowledgements of one announcement and lists the people in two groups, unread before
 * read. The id from the input determines both the store selector and the request, and the groups
 * are derived from the selected records together with the state of the loader. That state
 * separates "nobody has read it" from "not known yet".
 */
import { Component, computed, inject, input } from '@angular/core';
import { Store } from '@ngrx/store';
import { loader } from '../../data/loading/loader';
import { AcknowledgementsModalActions } from '../../store/communication/announcements';
import { staffName } from '../../core/helpers/person-names';
import { VrmLoadState } from '../../ui/components/load-state';
import { VrmPlaceholder } from '../../ui/components/placeholder';
import { VrmModalFrame } from '../../ui/overlay/modal-frame';
import { VerimoModal } from '../../ui/overlay/verimo-modal';
import { VrmAvatarComponent } from '../../ui/people/avatar';
import { AnnouncementListItem, selectAcknowledgementLists } from './announcement-views';

/** Lists who has read an announcement and who hasn't. */
@Component({
  selector: 'vrm-acknowledgements',
  imports: [VrmAvatarComponent, VrmLoadState, VrmModalFrame, VrmPlaceholder],
  template: `
    <vrm-modal-frame title="Acknowledgements" (closeClicked)="frame.close()">
      <vrm-load-state [hasRecords]="lists().length > 0" [loader]="loader" />
      @for (list of lists(); track list.title) {
        <h2>{{ list.title }}</h2>
        <ul class="rows">
          @for (one of list.people; track one.id) {
            <li>
              <vrm-avatar [of]="one.facilityUser" />
              <span class="row-text">
                <b>{{ one.facilityUser ? staffName(one.facilityUser) : '' }}</b>
              </span>
            </li>
          }
        </ul>
      }
      @if (loader.state() === 'ready' && !acknowledgements().read.length) {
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
export default class AcknowledgementsModal {
  /**
   * The id is enough, so a caller needs no complete list item.
   */
  readonly announcement = input.required<Pick<AnnouncementListItem, 'id'>>();

  protected readonly frame = inject(VerimoModal);
  private readonly store = inject(Store);
  protected readonly staffName = staffName;

  /**
   * The selector is made for one id, so this computed yields a signal, which is replaced when the
   * id changes. `acknowledgements` calls twice to get from the computed to the signal and on to
   * its value.
   */
  private readonly select = computed(() => this.store.selectSignal(selectAcknowledgementLists(this.announcement().id)));
  protected readonly acknowledgements = computed(() => this.select()());
  protected readonly loader = loader('acknowledgements', () => {
    // The staff member is requested along with each acknowledgement, because the rows take the
    // avatar and name from it. A row without one has an empty name.
    const query = { announcementId: this.announcement().id, $eager: { facilityUser: true } };
    return AcknowledgementsModalActions.loadAcknowledgements({ params: { query } });
  });
  protected readonly lists = computed(() => {
    const { read, unread } = this.acknowledgements();
    // An empty Unread group is left out, but an empty Read group appears once loading is ready, as
    // the heading above the placeholder. With three unread and none read, the result is both
    // groups, the second without people. Before that, with no records, the list is empty and
    // `hasRecords` is false. The titles must stay distinct, since the template tracks the groups
    // by them.
    return [
      ...(unread.length ? [{ title: 'Unread', people: unread }] : []),
      ...(read.length || this.loader.state() === 'ready' ? [{ title: 'Read', people: read }] : []),
    ];
  });
}
