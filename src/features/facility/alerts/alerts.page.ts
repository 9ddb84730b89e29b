/*
 * Lists the alerts by group and lets each be turned on or off in place. One form holds a boolean
 * per alert, keyed by the alert's code, and `turn` writes a flipped switch into its draft, from
 * which the `AutoSave` works. The same codes look up the save state and the warning of a row.
 * Warnings are computed from the stored settings and not from the draft, but show only while the
 * draft has the switch on.
 */
import { Component, computed, inject } from '@angular/core';
import { MatSlideToggle } from '@angular/material/slide-toggle';
import { RouterLink } from '@angular/router';
import { NotificationSettingsPageActions } from '../../../store/facility/facility-pages';
import { CurrentFacility } from '../../../store/session/current-facility';
import { PermissionService } from '../../../store/session/permission.service';
import { VrmIcon } from '../../../ui/components/icon';
import { VrmLoadState } from '../../../ui/components/load-state';
import { AutoSave } from '../../../ui/forms/auto-save';
import { checkbox, fields } from '../../../ui/forms/fields';
import { VrmCalloutComponent } from '../../../ui/states/callout';
import { VrmSaveState } from '../settings/save-state';
import { settingsForm } from '../settings/setting-saver';
import { VrmSettingsFrame } from '../settings/settings-frame';
import { alertGaps } from './alert-gaps';
import { alertParts, storedAnswers } from './alert-setting';
import { ALERT_GROUPS, AlertRow, ALERTS } from './alerts';

/**
 * Keys are alert codes, such as 'notification.care.careTaskReminder'.
 */
type Switches = Record<string, boolean>;

/** All alerts and reminders, each with its switch and a way to its page. */
@Component({
  selector: 'vrm-notification-settings-page',
  imports: [MatSlideToggle, RouterLink, VrmCalloutComponent, VrmIcon, VrmLoadState, VrmSaveState, VrmSettingsFrame],
  host: { class: 'ion-page' },
  template: `
    <vrm-settings-frame current="NOTIFICATIONS" [panels]="groups">
      <vrm-load-state [hasRecords]="true" [loader]="gaps.loader" />
      <ng-template let-group>
        <ul class="settings">
          @for (row of group.rows; track row.code) {
            @let isOn = !!saver.draft.record()[row.code];
            <li>
              <vrm-icon [class.reminder]="row.kind === 'reminder'" [name]="row.icon" />
              <div class="about">
                <a class="target" [routerLink]="['..', row.path]">
                  <b>{{ row.listTitle ?? row.title }}</b>
                </a>
                <p class="soft">{{ row.description }}</p>
                @if (isOn && found()[row.code]; as gap) {
                  <vrm-callout type="warning">{{ gap }}</vrm-callout>
                }
                <vrm-save-state [state]="saver.states()[row.code]" [stored]="isOn ? 'on' : 'off'" />
              </div>
              <mat-slide-toggle
                hideIcon
                [aria-label]="row.listTitle ?? row.title"
                [checked]="isOn"
                [disabled]="locked()"
                (change)="turn(row, $event.checked)"
              />
            </li>
          }
        </ul>
      </ng-template>
    </vrm-settings-frame>
  `,
  styles: `
    li {
      position: relative;
    }
    .about {
      flex: 1;
      min-width: 0;
    }
    vrm-callout {
      margin: var(--vrm-2) 0;
    }
    li > vrm-icon {
      flex: none;
      width: 40px;
      height: 40px;
      padding: var(--vrm-2);
      border-radius: 50%;
      background: var(--vrm-danger-tint);
      color: var(--vrm-danger-ink);
    }
    li > vrm-icon.reminder {
      background: var(--vrm-area-tint);
      color: var(--vrm-area-ink);
    }
    /* above the link, which covers the whole row */
    mat-slide-toggle {
      position: relative;
      z-index: 1;
    }
  `,
})
export default class VrmAlertsPage {
  /**
   * Read by `locked` when that is called.
   */
  private readonly authorization = inject(PermissionService);
  /**
   * Must stand above `saver`: `switches` reads this field while the instance is being built and
   * would pass on undefined if it came later.
   */
  protected readonly locked = () => !this.authorization.hasPermission('facility.settings.update');
  /**
   * `Object.entries` keeps the order in which the groups are written, so 'Medication
   * Notifications' comes first. The title doubles as the panel's heading and the rows are what the
   * template loops over.
   */
  protected readonly groups = Object.entries(ALERT_GROUPS).map(([title, rows]) => ({ title, rows }));
  /**
   * Made in a field initializer, which is an injection context, so the helpers called by
   * `switches` may inject what they need. The detail page has to wait for its input instead, while
   * this one covers a fixed set of alerts.
   */
  protected readonly saver = this.switches();
  /**
   * Supplies both the loader that the page shows and the check behind `found`.
   */
  protected readonly gaps = alertGaps();
  /**
   * `found` below runs through all alerts again when these settings change, including those that
   * are off; the template then leaves out the warnings of the latter. Alerts without a gap have a
   * falsy entry, so their callout isn't rendered.
   */
  private readonly settings = inject(CurrentFacility).settings;
  /** What keeps alerts from being sent, by their code. */
  protected readonly found = computed((): Record<string, string | undefined> =>
    Object.fromEntries(
      ALERTS.map((row) => [row.code, this.gaps.gapOf(row, storedAnswers(row, this.settings()[row.code]))]),
    ),
  );

  /**
   * Passes one entry and not the full set of switches: turning on the care task reminder sets {
   * 'notification.care.careTaskReminder': true }. The toggle then takes its position from the
   * draft's record, not from the click itself.
   */
  protected turn({ code }: AlertRow, isOn: boolean) {
    this.saver.draft.set({ [code]: isOn });
  }

  /**
   * Builds questions and stored parts from the same rows with the same keys, so that each switch
   * finds its own setting. An alert added to `ALERT_GROUPS` gets its switch without a change here.
   */
  private switches() {
    // Turns the rows into an object with one property per code. Given `({ title }) => title`, it
    // would map 'notification.notebook.refusedWaterAlert' to 'Refused Water Alert'.
    const each = <T>(make: (row: AlertRow) => T) => Object.fromEntries(ALERTS.map((row) => [row.code, make(row)]));
    // The label of a field is the row's `title`, even where the list shows a `listTitle`. Of the
    // parts of an alert only `isOn` is taken, so recipients, days and minutes are left to the
    // detail page.
    const { form, record } = settingsForm<Switches>(
      fields<Switches>(each(({ title }) => checkbox<Switches>(title))),
      each((row) => alertParts(row).isOn),
      NotificationSettingsPageActions.updateFacilitySetting,
    );
    // The pause is 0 where the detail page has 300: a switch is complete with one click, whereas
    // numbers there are typed digit by digit.
    return new AutoSave(() => form, record, { locked: this.locked, pause: () => 0 });
  }
}
