/*
 * Draws one notification as a row whose title opens it and which can be archived by a full swipe
 * or a click. The stored record goes through one computed value, which joins it with the residents
 * in the store and turns it into words, and the template takes its data from that result alone.
 * The row changes no state itself: it emits an event and leaves the rest to the component around
 * it.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonItemOption } from '@ionic/angular/ion-item-option';
import { IonItemOptions } from '@ionic/angular/ion-item-options';
import { IonItemSliding } from '@ionic/angular/ion-item-sliding';
import { Store } from '@ngrx/store';
import { FacilityTimeService } from '../../core/time/facility-time.service';
import type { AppNotification } from '../../data/entities/records';
import { ResidentsSelectors } from '../../store/residents/residents';
import { VrmIcon } from '../../ui/components/icon';
import { FacilityDateTimePipe } from '../../ui/pipes/date-pipes';
import { FormattedNotification, formatNotification } from './notification-formatter';

/** A notification. It is put into words only when it is drawn, because there can be thousands. */
@Component({
  selector: 'vrm-notification-row',
  imports: [FacilityDateTimePipe, IonItem, IonItemOption, IonItemOptions, IonItemSliding, VrmIcon],
  template: `
    @if (shown(); as shown) {
      @let isUnread = shown.status === 'unread';
      <ion-item-sliding>
        <ion-item-options side="start" (ionSwipe)="archived.emit()">
          <ion-item-option color="dark" expandable (click)="archived.emit()">
            <vrm-icon slot="top" name="archive" />Archive
          </ion-item-option>
        </ion-item-options>
        <ion-item lines="none">
          <div class="entry" [class.unread]="isUnread">
            <span class="sign" [class]="shown.type"><vrm-icon [name]="shown.icon" /></span>
            <div class="text">
              <button type="button" (click)="opened.emit(shown)">
                @if (isUnread) {
                  <span class="unseen">Unread: </span>
                }
                {{ shown.title }}
              </button>
              <p class="words" [class]="shown.type" [innerHTML]="shown.message"></p>
              <p class="soft">
                Sent - {{ shown.createdAt | facilityDateTime: 'DATE_MONTH' }} at
                {{ shown.createdAt | facilityDateTime: 'TIME_12' }}
              </p>
            </div>
            <button
              type="button"
              class="icon-button"
              [attr.aria-label]="'Archive ' + shown.title"
              (click)="archived.emit()"
            >
              <vrm-icon name="archive-outline" />
            </button>
          </div>
        </ion-item>
      </ion-item-sliding>
    }
  `,
  styleUrls: ['./notification-sign.css', './notification-row.css'],
})
export class VrmNotificationRow {
  readonly notification = input.required<AppNotification>();
  /**
   * Carries no value, so the listener must know which row it is bound to. The full swipe, the
   * option behind the row and the icon button all end here.
   */
  readonly archived = output();
  /**
   * Hands over the formatted notification, not the record that came in.
   */
  readonly opened = output<FormattedNotification>();
  private readonly ft = inject(FacilityTimeService);
  private readonly store = inject(Store);
  private readonly residents = this.store.selectSignal(ResidentsSelectors.selectEntities);
  private readonly nameOf = this.store.selectSignal(ResidentsSelectors.selectNameOf);

  protected readonly shown = computed(() => {
    // The result is dropped: only the read counts, because it makes the computed value depend on
    // the day.
    this.ft.today(); // updates the times at midnight: "8:00 AM" becomes "8:00 AM on Mar 5"
    // Both signals are read here and not inside the callback, so the row follows a changed
    // resident or name rule even if the formatter did not call back the last time.
    const [residents, nameOf] = [this.residents(), this.nameOf()];
    // A resident who is not in the store is named from what the formatter passes in, not from
    // undefined.
    return formatNotification(this.notification(), this.ft, (one) => nameOf(residents[one.id] ?? one));
  });
}
